import { reactive } from 'vue'
import type { AccountInfo, Menu, Org, StoreInfo } from '@/records/account'
import type { DeviceInfo, ScannerBroadcast, SysConfig } from '@/records/device'
import type { Id } from '@/records/ids'
import { settings } from '@/settings'

/** How the scanner of a brand reports codes, and whether all devices of the brand are handhelds. */
interface Scanner extends ScannerBroadcast {
  isHandheld?: true
}

interface State {
  WgtVersion: string
  AuthHost: string
  FixVersion: string
  Source: string
  ServerHost: string | null
  AuthToken: string | null
  StoreInfo: StoreInfo | null
  AccountInfo: AccountInfo | null
  SysConfig: SysConfig
  PdaDevice: Record<string, Scanner>
  IsMobile: boolean
  AppActions: Menu[]
  Orgs: Org[]
  DeviceInfo: Partial<DeviceInfo>
  PlatformConfig: Record<string, string>
}

export const defaultSysConfig = (): SysConfig => ({
  CodeType: '单标签码',
  IsOpenTTS: true,
  IsUseStack: false,
  StackPackageCount: 10,
  CheckProduct: true,
  CheckLevel: true,
  SaleOutCheckTaskCount: true,
  CodeCompatible: false,
  CutPosition: false,
  CutStart: 0,
  CutLength: 16,
  IsPDA: false,
  LimitCodeLength: true,
  LimitCodeLengthItems: [15, 16],
})

export const defaultScannerBroadcast = (): ScannerBroadcast => ({
  Action: 'android.intent.action.SCANRESULT',
  StringExtra: 'value',
})

const state = reactive<State>({
  WgtVersion: settings.resourceVersion,
  AuthHost: settings.authHosts.production,
  FixVersion: '',
  Source: 'APP',
  ServerHost: '',
  AuthToken: '',
  StoreInfo: null,
  AccountInfo: null,
  SysConfig: defaultSysConfig(),
  PdaDevice: {
    idata: { ...defaultScannerBroadcast(), isHandheld: true },
    seuic: {
      Action: 'com.android.server.scannerservice.broadcast',
      StringExtra: 'scannerdata',
      isHandheld: true,
    },
    alps: { Action: 'scan.rcv.message', StringExtra: 'barcodeData' },
    sunmi: { Action: 'com.sunmi.scanner.ACTION_DATA_CODE_RECEIVED', StringExtra: 'data' },
    PDA: defaultScannerBroadcast(),
  },
  IsMobile: true,
  AppActions: [],
  Orgs: [],
  DeviceInfo: {},
  PlatformConfig: {},
})

/**
 * Login state and settings, shared by all screens. Only change it through the functions below. It isn't
 * persistent: if a change must survive a restart, also write its storage key.
 */
export const store: Readonly<State> = state

const setter =
  <Field extends keyof State>(field: Field) =>
  (value: State[Field]) => {
    state[field] = value
  }

export const SetIsMobile = setter('IsMobile')
export const SetAppActions = setter('AppActions')
export const SetToken = setter('AuthToken')
export const SetServerHost = setter('ServerHost')
export const SetStoreInfo = setter('StoreInfo')
export const SetAccountInfo = setter('AccountInfo')
export const SetConfig = setter('SysConfig')
export const SetAuthHost = setter('AuthHost')
export const SetDeviceInfo = setter('DeviceInfo')
export const SetPlatformConfig = setter('PlatformConfig')
export const SetOrgs = setter('Orgs')

/** Returns a text that identifies the signed-in user and an organisation, by default the current one. */
export const currentUserKey = (OrgID: Id = state.AccountInfo?.CurrentStoreID) =>
  [state.AccountInfo?.StoreID, state.AccountInfo?.StoreStaffID, OrgID].join('_')

/** Ignores case, as some devices report their brand in capitals. Other brands have the row "PDA". */
export const scannerOf = (brand = '') => state.PdaDevice[brand.toLowerCase()] ?? state.PdaDevice.PDA

/** Users can only set the row "PDA". The rows of known brands are fixed. */
export const SetPdaBroadcastAction = ({ Action, StringExtra }: ScannerBroadcast) =>
  void Object.assign(state.PdaDevice.PDA, { Action, StringExtra })
