// 奶皮堡一人餐
// serves shipped/burger_naipi served/fries_wuchuan shipped/milk_tea
const vec3 PLACES[3] = vec3[](vec3(-.85, .85, .86), vec3(.95, -1.25, .85), vec3(1.45, 1.15, .6));
