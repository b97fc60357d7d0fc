import { expect, test } from 'vitest'
import { columnsAt, type DefaultRegion, positionsOf, splitAddress, streetOf } from './regions'
import provinces from './regions.json'

const namesAt = (positions: number[]) =>
  columnsAt(provinces, positions).map((regions, i) => (regions[positions[i]] ?? regions[0]).name)

const westLake = positionsOf('330106', provinces, [0, 0, 0])

test.each<[string, DefaultRegion, string[]]>([
  ['a code', '110105', ['北京市', '市辖区', '朝阳区']],
  ['parts of names', ['浙江', '杭州', '西湖'], ['浙江省', '杭州市', '西湖区']],
  ['an empty name', ['浙江', '', '西湖'], ['浙江省', '杭州市', '西湖区']],
  ['a township', ['广东', '东莞', '虎门'], ['广东省', '东莞市', '虎门镇']],
  ['its own province alone', ['浙江省'], ['浙江省', '杭州市', '西湖区']],
  ['no known province', ['杭州市', '西湖区'], ['北京市', '市辖区', '东城区']],
  ['no names', [], ['北京市', '市辖区', '东城区']],
  ['no region', null, ['浙江省', '杭州市', '西湖区']],
  ['half a code', '1101', ['浙江省', '杭州市', '西湖区']],
])('from 西湖区 to %s', (_, region, names) => {
  expect(namesAt(positionsOf(region, provinces, westLake))).toEqual(names)
})

test('a position beyond a shorter list counts as the first', () => {
  const columns = columnsAt(provinces, [0, 5, 0])
  expect(columns.map(([first]) => first.name)).toEqual(['北京市', '市辖区', '东城区'])
})

test.each([
  ['浙江省杭州市西湖区文三路90号花园小区', '文三路90号花园小区'],
  ['北京市市辖区朝阳区建国路88号', '建国路88号'],
  ['北京市朝阳区望京小区3号楼', '望京小区3号楼'],
  ['杭州市西湖区文三路', '文三路'],
  ['重庆市县城口县土城路', '土城路'],
  ['县前街12号市场', '县前街12号市场'],
  ['东区3号楼', '东区3号楼'],
  ['浙江省', ''],
  ['浙江省 杭州市 西湖区 文三路90号', '文三路90号'],
  ['西湖区文三路90号', '文三路90号'],
])('the street of %s is %s', (address, street) => {
  expect(streetOf(address, provinces, ['西湖区'])).toBe(street)
})

test.each([
  ['上海市浦东新区张江路5号', '上海市市辖区浦东新区'],
  ['杭州市余杭区良渚街道', '浙江省杭州市余杭区'],
  ['广东省东莞市虎门镇太沙路', '广东省东莞市虎门镇'],
])('the region of %s is %s', (address, region) => {
  expect(splitAddress(address, provinces).region.join('')).toBe(region)
})
