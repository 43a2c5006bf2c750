import type { FastifyInstance } from 'fastify'

const PAGES: Record<string, { title: string; text: string[] }> = {
  '/terms': {
    title: '用户协议',
    text: [
      '这是供试用的岚禾服务器。在这里下的单不会真的做，付的款也不会真的收。',
      '正式的用户协议由餐厅的服务器提供。',
    ],
  },
  '/privacy': {
    title: '隐私政策',
    text: [
      '这台试用服务器只把你输入的内容放在内存里，关掉就没了，也不会发给任何人。',
      '正式的隐私政策由餐厅的服务器提供。',
    ],
  },
}

export function addPages(app: FastifyInstance) {
  for (const [path, { title, text }] of Object.entries(PAGES)) {
    app.get(path, async (_request, reply) =>
      reply
        .type('text/html; charset=utf-8')
        .send(
          `<!doctype html><html lang="zh-CN"><meta name="viewport" content="width=device-width"><title>${title}</title>` +
            '<body style="font:16px/1.7 system-ui,sans-serif;margin:24px;color:#1B241E;background:#F4F6F3">' +
            `<h1 style="font-size:22px">${title}</h1>${text.map((line) => `<p>${line}</p>`).join('')}`,
        ),
    )
  }
}
