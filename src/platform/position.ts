export interface Position {
  latitude: number
  longitude: number
}

/**
 * Returns the position of the device; undefined if unavailable or not allowed. The phones' web views ask for
 * permission themselves, and need no vendor services, which many handhelds lack.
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
