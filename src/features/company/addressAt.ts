import type { Position } from '@/platform/position'
import { address } from '@/screen'
import { settings } from '@/settings'
import { withinMinute } from '@/utils/servers/http'

/** Looks up the postal address of a position with a public service. Undefined if that fails. */
export async function addressAt({ latitude, longitude }: Position): Promise<string | undefined> {
  const url = address(`${settings.geocoder}/geocoder`, {
    postStr: JSON.stringify({ lat: latitude, lon: longitude, ver: 1 }),
    type: 'geocode',
    tk: settings.geocoderKey,
  })
  try {
    const reply = await withinMinute(fetch(url).then((response) => response.json()))
    return reply.result?.formatted_address
  } catch (error) {
    console.warn(error)
  }
}
