/** Returns 20 lowercase letters and digits: practically unique, and safe in names of files and tables. */
export const randomId = () =>
  Array.from(crypto.getRandomValues(new Uint8Array(20)), (byte) => (byte % 36).toString(36)).join(
    '',
  )
