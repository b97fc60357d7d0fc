/** The phone or handheld that the app runs on. */
export interface DeviceInfo {
  brand: string
  model: string
  /** Identifies this installation to the servers. */
  deviceId: string
  platform: 'android' | 'ios' | 'web'
  system: string
  windowWidth: number
  windowHeight: number
  statusBarHeight: number
}

export const codeTypes = ['单标签码', '套标签码', '自定义码'] as const
export type CodeType = (typeof codeTypes)[number]

/** How this device scans and collects. Stored per company. */
export interface SysConfig {
  CodeType: CodeType
  IsOpenTTS: boolean
  IsUseStack: boolean
  StackPackageCount: number
  CheckProduct: boolean
  CheckLevel: boolean
  SaleOutCheckTaskCount: boolean
  CodeCompatible: boolean
  CutPosition: boolean
  CutStart: number
  CutLength: number
  IsPDA: boolean
  LimitCodeLength: boolean
  LimitCodeLengthItems: number[]
}

/** The broadcast by which a scanner device delivers a scan. */
export interface ScannerBroadcast {
  Action: string
  StringExtra: string
}
