// 焖饭: rice gilded by lamb fat, with carrots and pieces of lamb.
// steam .3
const int RICE = 10, CARROT = 11, LAMB = 12;

void dish(vec3 p) {
  put(plate(p, 1.62), GLAZE);
  Heap rice = Heap(1.34, .15, .59);
  float near = mound(p, rice);
  if (near > .5) {
    put(near - .35, RICE);
    return;
  }
  put(grainy(p, rice, RICE_GRAIN * vec3(1., 1.2, 1.3)), RICE);  // swollen with broth
  for (int i = 1; i < 3; i++) put(diced(p, Heap(1.22, .3, .48), float(i), .7, vec3(.19, .055, .06), .025), CARROT);
  put(lumpy(diced(p, Heap(.8, .6, .24), 4., 1., vec3(.23, .16, .19), .09), p, 6., .07), LAMB);
}

float bump(vec3 p, int id) { return id == LAMB ? fibres(p) : id == RICE ? .018 * noise(p * 24.) : 0.; }

Look food(vec3 p, vec3 n, int id) {
  if (id == CARROT) return moist(p, 0xd0500c, 0xee7c1c);
  if (id == LAMB) return braised(p);
  return Look(mix(hex(0xd09c44), hex(0xecc87c), noise(p * 11.)), .3, .045, 0.);
}
