/** Returns the URL of the report that came with a batch. */
export const certificateOf = ({ BatchNo }: { BatchNo: string }) =>
  `/stand-in/certificates/${BatchNo}.svg`

export function certificate(name: string): File | undefined {
  const [, batch] = /^certificates\/([\w-]+)\.svg$/.exec(name) ?? []
  if (!batch) return undefined
  const picture = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 300 400">
<rect width="300" height="400" fill="#fff" stroke="#1060c9" stroke-width="8"/>
<g font-size="28" text-anchor="middle"><text x="150" y="90">检验报告</text>
<text x="150" y="200" font-size="20">${batch}</text><text x="150" y="310">合格</text></g></svg>`
  return new File([picture], name, { type: 'image/svg+xml' })
}
