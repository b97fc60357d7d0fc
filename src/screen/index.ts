export { address, type PageParams } from './address'
export { guardHistory, pressBack } from './backKey'
export {
  agrees,
  ask,
  askCount,
  askText,
  askTextOrScan,
  type CountQuestion,
  choose,
  forGood,
  offer,
  type Question,
  type TextQuestion,
  tell,
  tellsProblem,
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
export { handOver, takeOver } from './handOver'
export { keepFieldInSight, watchForTab } from './keyboard'
export { longPress } from './longPress'
export { pageInSight, useOverlayScans } from './overlay'
export { usePage, useParked } from './page'
export {
  askPage,
  back,
  configurePages,
  frontPage,
  hideTab,
  interruptAt,
  isTab,
  openPage,
  type PageSettings,
  pageBelow,
  replacePage,
  restartAt,
  resume,
  resumeAt,
  switchTab,
  type Tab,
  type TitleButton,
} from './pageStack'
export { deliverScan, takesScans } from './scans'
export { dropStrayTaps, shield, shieldFromImpatience, useAwakening } from './strayTaps'
export { checkScan } from './turns'
export { clearFieldsByMouse, readTypedNumbers, tidyTypedTexts } from './typedTexts'
export { showView } from './views'
