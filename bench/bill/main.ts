// A stock check with as many lines as the address says after "#".
import { start } from '@/start'
import Check from './Check.vue'

const view = async () => ({ default: Check })
start({ pages: { '/check': {} }, tabs: [], defaultTitle: '', views: () => view }, '/check')
