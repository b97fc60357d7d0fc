/** The events by which screens talk to each other and to the scanner host, with their payloads. */
export interface AppEvents {
  /** Asks for one camera scan; the requester, when given, gets the raw text. */
  StartScan: ScanRequester | Record<string, never>
  /** Speaks a text: behind what is being spoken, or in its place. */
  tts: { txt: string; append?: boolean }
  /** A new menu tree has been loaded. */
  ReloadApplications: undefined
  /** An in-collection task has been stored or changed on this device. */
  ReLoadUnfinishedPlans: undefined
  /** A scanning screen has closed and left its in-collection task with these counts. */
  ReLoadSingleUnfinishedPlan: { TaskID: string; RealCount: number; IsUseStack: number }
  /** The server has taken over an in-collection task. */
  SubmitInCollectd: { TaskID: string }
  /** Adds a menu entry to the shortcuts on Home. */
  Shortcut: { Title: string; Name: string; Icon: string }
}

export type ScanRequester = (text: string) => void
