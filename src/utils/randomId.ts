/** 20 small letters and digits: enough never to meet again, and safe in the name of a file or table. */
export const randomId = () =>
  Array.from(crypto.getRandomValues(new Uint8Array(20)), (byte) => (byte % 36).toString(36)).join(
    '',
  )
