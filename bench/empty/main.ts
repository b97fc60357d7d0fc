import Vant from 'vant'
import { createApp } from 'vue'
import 'vant/lib/index.css'
import Form from './Form.vue'

createApp(Form).use(Vant).mount('#app')
