export interface Position {
  latitude: number
  longitude: number
}

/**
 * Where the device is; undefined when it can't tell or may not. The phones' web views ask the user
 * themselves, and need no service of a maker's that many handhelds lack.
 */
export const currentPosition = () =>
  new Promise<Position | undefined>((resolve) => {
    if (!navigator.geolocation) return resolve(undefined)
    navigator.geolocation.getCurrentPosition(
      ({ coords: { latitude, longitude } }) => resolve({ latitude, longitude }),
      () => resolve(undefined),
      { enableHighAccuracy: true, timeout: 15_000, maximumAge: 60_000 },
    )
  })
