import type { App } from 'vue'
import { offerCamera } from '@/utils/files/offerCamera'
import DragButton from './drag-button.vue'
import PickRegions from './pick-regions.vue'
import PopupChoose from './popup-choose.vue'
import PopupChooseSupplier from './popup-choose-supplier.vue'
import PopupChooseWarehouse from './popup-choose-warehouse.vue'
import PopupPage from './popup-page.vue'
import QImgs from './q-imgs.vue'
import QPage from './q-page.vue'
import QPagePopup from './q-page-popup.vue'
import QPicker from './q-picker.vue'
import QPickerDate from './q-picker-date.vue'
import QPopupCustomer from './q-popup-customer.vue'
import QPopupDealers from './q-popup-dealers.vue'
import QPopupOrgs from './q-popup-orgs.vue'
import QPopupStaff from './q-popup-staff.vue'
import QPopupStaffs from './q-popup-staffs.vue'
import QPopupWarehouse from './q-popup-warehouse.vue'
import QSearchCheckbox from './q-search-checkbox.vue'
import QUpload from './q-upload.vue'

/**
 * Components that every screen can use by their tags, each in the file of that name. They load with the first
 * page after Login. Components named in PascalCase are imported where they are needed.
 */
const components = {
  DragButton,
  PickRegions,
  PopupChoose,
  PopupChooseSupplier,
  PopupChooseWarehouse,
  PopupPage,
  QImgs,
  QPage,
  QPagePopup,
  QPicker,
  QPickerDate,
  QPopupCustomer,
  QPopupDealers,
  QPopupOrgs,
  QPopupStaff,
  QPopupStaffs,
  QPopupWarehouse,
  QSearchCheckbox,
  QUpload,
}

export const sharedComponents = {
  install(app: App) {
    for (const [name, component] of Object.entries(components)) app.component(name, component)
    offerCamera()
  },
}

type Components = typeof components

declare module 'vue' {
  interface GlobalComponents extends Components {}
}
