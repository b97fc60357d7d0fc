export { address, type PageParams, readAddress } from './address'
export { guardHistory, pressBack } from './backKey'
export {
  closeByEscape,
  ignoreKeysBehindMasks,
  tapByKeys,
  turnPickersByKeys,
  turnPickersByWheel,
} from './desktop'
export {
  agrees,
  ask,
  askCount,
  askText,
  askTextOrScan,
  type CountQuestion,
  choose,
  irreversible,
  isFailureShown,
  offer,
  type Question,
  type TextQuestion,
  tell,
} from './dialogs'
export { events } from './events'
export {
  endOldRefusal,
  hideLoading,
  isMasked,
  masked,
  type Outcome,
  showLoading,
  toast,
  waitFor,
  watchUser,
  watchWaiting,
} from './feedback'
export { handOver, takeHandedOver } from './handOver'
export { closeKeyboardOnTaps, keepFieldInSight, leaveField, markTabKeyUse } from './keyboard'
export { longPress } from './longPress'
export { noDimming, useOverlayScans } from './overlay'
export { usePage, useParked } from './page'
export {
  askPage,
  back,
  configurePages,
  frontPage,
  hasUnsentInput,
  hideTab,
  interruptAt,
  isTab,
  openPage,
  type PageSettings,
  pageBelow,
  parkedUsers,
  replacePage,
  restartAt,
  resume,
  resumeAt,
  switchTab,
  type Tab,
  type TitleButton,
} from './pageStack'
export { checkScan, watchRefusedScans } from './scanQueue'
export { deliverScan, takesScans } from './scans'
export { blockImpatientTaps, blockTaps, dropStrayTaps, useTapDelay } from './strayTaps'
export {
  convertFullWidth,
  enableClearIconForMouse,
  fillFocusedField,
  tidyTypedTexts,
} from './typedTexts'
export { showView } from './views'
