/** The words for one's family, for use in a pattern. What is told of them must not be taken for the speaker's own. */
export const RELATIVE =
  '媳妇儿?|[妈爸爹娘父哥姐弟妹爷姥婆伯叔婶舅姨姑嫂侄甥婿媳娃崽妻]|母亲|奶奶|公公|外[公孙]|岳母|亲家|连襟|妯娌|丈[人夫]|孙[子女]|女儿|儿子|闺女|孩子|小孩|丫头|小子|宝[宝贝]|双胞胎|(?<=[我俺])奶(?!茶|酪|皮|油|豆)|' +
  '老[公伴头]|太太|爱人|先生|夫人|未婚夫|对象|伴侣|前任|另一半|那[口位]子?'
