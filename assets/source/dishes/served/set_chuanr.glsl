// 羊肉串一人餐
// serves shipped/chuanr shipped/bing_plain shipped/milk_tea
const vec3 PLACES[3] = vec3[](vec3(0., 1.15, .95), vec3(-1.05, -1.45, .8), vec3(1.35, -1.2, .68));
