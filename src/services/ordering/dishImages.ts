import bing_durian from '../../../assets/dishes/bing_durian.jpg'
import bing_pineapple from '../../../assets/dishes/bing_pineapple.jpg'
import bing_plain from '../../../assets/dishes/bing_plain.jpg'
import bone_marrow from '../../../assets/dishes/bone_marrow.jpg'
import burger_classic from '../../../assets/dishes/burger_classic.jpg'
import burger_lamb from '../../../assets/dishes/burger_lamb.jpg'
import burger_naipi from '../../../assets/dishes/burger_naipi.jpg'
import chuanr from '../../../assets/dishes/chuanr.jpg'
import guotiao from '../../../assets/dishes/guotiao.jpg'
import lamb_rib from '../../../assets/dishes/lamb_rib.jpg'
import milk_hot from '../../../assets/dishes/milk_hot.jpg'
import milk_ice from '../../../assets/dishes/milk_ice.jpg'
import milk_tea from '../../../assets/dishes/milk_tea.jpg'
import salad from '../../../assets/dishes/salad.jpg'

/** Photos that ship with the app, by dish id. */
export const DISH_IMAGES: Readonly<Record<string, number>> = {
  burger_naipi,
  burger_lamb,
  burger_classic,
  bing_plain,
  bing_pineapple,
  bing_durian,
  chuanr,
  lamb_rib,
  bone_marrow,
  milk_ice,
  milk_tea,
  milk_hot,
  guotiao,
  salad,
}
