/** Returns the URL of a picture that belongs to a record. */
export const pictureOf = (subject: string) => `/stand-in/pictures/${subject}.svg`

const subjects: Record<string, string> = {
  certificate: '健康证',
  thermometer: '温度计',
  plate: '菌落培养皿',
  floor: '地面积水',
  trap: '捕鼠器',
  waste: '废弃物交接单',
  class: '培训签到表',
  parcel: '破损的包装',
  drill: '演练现场',
  belt: '磨损的传送带',
  disposal: '处置现场',
}

export function recordPicture(name: string): File | undefined {
  const [, subject] = /^pictures\/(\w+)\.svg$/.exec(name) ?? []
  if (!subject || !Object.hasOwn(subjects, subject)) return undefined
  const picture = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 300 300">
<rect width="300" height="300" fill="#dfe7ee"/><circle cx="150" cy="120" r="62" fill="#8fa6ba"/>
<text x="150" y="245" font-size="30" text-anchor="middle" fill="#22303c">${subjects[subject]}</text></svg>`
  return new File([picture], name, { type: 'image/svg+xml' })
}
