import type * as device from './deviceName'

// Browsers name those they descend from as well, so the first that fits is meant.
const browsers = [
  [/Edg/, 'Edge'],
  [/OPR/, 'Opera'],
  [/SamsungBrowser/, 'Samsung Internet'],
  [/Firefox|FxiOS/, 'Firefox'],
  [/Chrome|CriOS/, 'Chrome'],
  [/Safari/, 'Safari'],
] as const
const systems = [
  [/Android/, 'Android'],
  [/iPhone/, 'iPhone'],
  [/iPad/, 'iPad'],
  [/Windows/, 'Windows'],
  [/CrOS/, 'ChromeOS'],
  [/Mac OS/, 'Mac'],
  [/Linux/, 'Linux'],
] as const

const nameIn = (names: typeof browsers | typeof systems, agent: string) =>
  names.find(([pattern]) => pattern.test(agent))?.[1]

/** "Chrome on Windows" */
export const deviceName: typeof device.deviceName = () => {
  const { userAgent } = navigator
  return `${nameIn(browsers, userAgent) ?? 'Browser'} on ${nameIn(systems, userAgent) ?? 'an unknown device'}`
}
