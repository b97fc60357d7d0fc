import { store } from '@/store'
import { hasMenu } from '@/utils/rights'

interface QuickTask {
  Title: string
  Desc: string
  Icon: string
  MenuName: string
  MenuSubName: string
  Params?: Record<string, string>
}

const task = (
  Title: string,
  Desc: string,
  MenuName: string,
  MenuSubName: string,
  Icon: string,
  Params?: Record<string, string>,
): QuickTask => ({ Title, Desc, MenuName, MenuSubName, Icon, Params })

const create = { Action: 'Create' }

const groups: Record<string, QuickTask[]> = {
  销售: [
    task('销售订单', '销售员创建销售订单', '销售信息', '登记订货单', 'icon-xinzengcaigoujiludan'),
    task('采集出库', '扫码采集出库', '入出采集', '销售采集', 'icon-saomachuku'),
  ],
  生产: [
    task('生产任务', '快速创建生产任务', '生产信息', '创建生产任务', 'icon-jihua'),
    task('生产进度', '查看生产进度', '生产信息', '生产进度', 'icon-touliao'),
  ],
  退调货: [
    task('混扫退货入库', '扫描任意下级退货码入库', '入出采集', '混扫批量退', 'icon-saomaruku'),
    task(
      '混扫经销商调货',
      '扫描任意下级退货码再销售给客户',
      '入出采集',
      '混扫批量调货',
      'icon-exchange-line',
    ),
  ],
  采购单: [
    task('采购需求', '快速创建采购申请', '供应链', '申请采购', 'icon-mail-add-line'),
    task('采购入库', '执行采购录单操作', '供应链', '执行采购', 'icon-mail-check-line'),
  ],
  数据维护: [
    task('新增物料', '快速新增物料信息', '供应链', '物料管理', 'icon-wuliao', create),
    task('新增产品', '快速创建产品信息', '产品及库存', '产品信息', 'icon-chanpin', create),
    task('新增客户', '快速登记新客户', '销售信息', '客户管理', 'icon-jingxiaoshang', create),
    task('客户跟进', '快速记录客户维护信息', '销售信息', '客户管理', 'icon-jingxiaoshang', {
      Action: 'Flow',
    }),
  ],
  稽查: [
    task('溯源查询', '追溯码查询', '入出采集', '溯源查询', 'icon-suyuan'),
    task('数据寻迹', '查询所有数据', '溯码管理', '数据寻迹查询', 'icon-suyuan1'),
    task('查验记录', '查看追溯码客户查验记录', '溯码管理', '查验记录', 'icon-fact_check'),
    task(
      '异常码记录',
      '查询追溯码的异常信息',
      '溯码管理',
      '异常码记录',
      'icon-emotion-normal-line',
    ),
  ],
}

const test = task('测试', '测试入口，非礼勿入', 'TEST', 'TEST', 'icon-emotion-normal-line')

/** Returns the tasks whose menu entries the user has, by heading. */
export function quickTasks(): [heading: string, tasks: QuickTask[]][] {
  const granted = ({ MenuName, MenuSubName }: QuickTask) => hasMenu(MenuName, MenuSubName)
  return Object.entries(groups)
    .map(([heading, tasks]): [string, QuickTask[]] => [heading, tasks.filter(granted)])
    .filter(([, tasks]) => tasks.length > 0)
    .map(([heading, tasks]) =>
      heading === '稽查' && store.AccountInfo?.IsGod === 1
        ? [heading, [...tasks, test]]
        : [heading, tasks],
    )
}
