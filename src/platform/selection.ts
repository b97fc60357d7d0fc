/** Selects all text of a field, and focuses the field. */
export function selectText(field: HTMLInputElement | HTMLTextAreaElement) {
  field.select()
  // On some iPhones, `select` only moves the cursor.
  field.setSelectionRange(0, field.value.length)
}
