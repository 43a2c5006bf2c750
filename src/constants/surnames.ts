/** The most common ones. */
export const SURNAME =
  '[李王张刘陈杨赵黄周吴徐孙胡朱林何郭马罗梁宋郑谢韩唐冯董曹袁邓许沈曾彭吕苏卢蒋蔡贾丁魏薛叶潘杜戴夏钟汪田姜姚谭廖邹陆]'

/** Begins a whole name. 马上 and 谢谢 only look like one. */
export const SURNAME_FIRST = `(?!马上|周[一二三四五六日天末]|曾经|何况|夏天|许久|谢谢)${SURNAME}`
