import { ref } from 'vue'
import { storage } from '@/platform/storage'
import { store } from '@/store'

const LENGTH = 10

/** The codes that the user has looked up, newest first. */
export function useHistory() {
  const key = `${store.StoreInfo?.StoreID}_CodeCache_${store.AccountInfo?.StaffID}`
  const stored = () => storage.get<string[]>(key) ?? []
  const CodeCache = ref(stored())

  /** Reads the stored codes again, as look-ups on pages above this one have added theirs. */
  function SaveCodeCache(code: string) {
    CodeCache.value = [code, ...stored().filter((other) => other !== code)].slice(0, LENGTH)
    storage.set(key, CodeCache.value)
  }

  return { CodeCache, SaveCodeCache }
}
