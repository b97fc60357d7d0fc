// A stock check. The address contains its number of lines after "#".
import { start } from '@/start'
import Check from './Check.vue'

const view = async () => ({ default: Check })
start({ pages: { '/check': {} }, tabs: [], defaultTitle: '', views: () => view }, '/check')
