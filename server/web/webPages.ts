/** The web pages that the app links to, each with its title and paragraphs. */
const webPages: Record<string, [title: string, ...text: string[]]> = {
  agreement: [
    '服务协议',
    '这里是演示用的服务协议页面，不具有法律效力。',
    '正式使用时，此处显示贵公司与平台签订的服务协议全文。',
  ],
  privacy: [
    '隐私政策',
    '这里是演示用的隐私政策页面，不具有法律效力。',
    '演示环境的数据只保存在本机，服务停止后即被清除。',
  ],
  feedback: [
    '意见反馈',
    '这里是演示用的意见反馈页面。',
    '正式使用时，可在此向平台提交问题和建议。',
  ],
  chat: ['在线客服', '这里是演示用的在线客服页面。', '正式使用时，可在此与客服人员对话。'],
  manual: [
    '平台操作手册',
    '这里是演示用的操作手册页面。',
    '正式使用时，此处显示各功能的操作说明。',
  ],
  videos: [
    '平台视频教程',
    '这里是演示用的视频教程页面。',
    '正式使用时，此处列出各功能的教学视频。',
  ],
  registration: [
    '企业注册',
    '这里是演示用的企业注册页面。',
    '无需注册即可体验：请返回登录页，使用账号 demo、密码 demo 登录。',
  ],
}

export function pageHtml(name: string): string | undefined {
  if (!Object.hasOwn(webPages, name)) return undefined
  const [title, ...text] = webPages[name]
  return htmlPage(title, text.map((line) => `<p>${line}</p>`).join('\n'))
}

/** Escapes text for use in HTML. */
export const escaped = (text: string) =>
  text.replace(/[&<>"]/g, (character) => `&#${character.charCodeAt(0)};`)

export const htmlPage = (title: string, body: string, style = '') => `<!doctype html>
<html lang="zh-CN">
<meta charset="utf-8">
<meta name="viewport" content="width=device-width, initial-scale=1">
<title>${title}</title>
<style>body { margin: 24px; font: 16px/1.8 sans-serif; color: #323233; }
${style}</style>
<h1>${title}</h1>
${body}
</html>
`
