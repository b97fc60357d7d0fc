import { computed, ref, shallowRef } from 'vue'

/**
 * A choice whose content has to be loaded. Marks the new choice at once, but shows the old content until the
 * new one arrives. If that fails, the mark returns to what is shown.
 */
export function useChoice<Name extends string, Content>(
  first: Name,
  content: Content,
  load: (name: Name) => Promise<Content>,
) {
  const chosen = ref(first)
  const shown = shallowRef({ name: first, content })

  async function choose(name: Name) {
    chosen.value = name
    try {
      const content = await load(name)
      if (chosen.value === name) shown.value = { name, content }
    } catch (error) {
      if (chosen.value === name) chosen.value = shown.value.name
      throw error
    }
  }

  return { chosen, shown, isWaiting: computed(() => chosen.value !== shown.value.name), choose }
}
