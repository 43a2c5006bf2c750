// What a writer may say about themselves for a drawn avatar. The server may send other lists.

export const MAX_HOBBIES = 5

export const DEFAULT_AVATAR_STYLE = '草原插画'

export const DEFAULT_AVATAR_TAGS = {
  gender: ['男', '女'],
  era: ['60后', '70后', '80后', '90后', '00后'],
  hobbies:
    '骑马 做饭 摄影 跑步 读书 猫 狗 旅行 音乐 画画 钓鱼 茶 健身 游戏 草原 城市夜晚 咖啡 写字 种花 露营 骑行 电影'.split(
      ' ',
    ),
  style: [DEFAULT_AVATAR_STYLE, '水彩', '版画', '像素', '极简线条'],
}
