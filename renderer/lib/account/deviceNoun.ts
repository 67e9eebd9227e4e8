export function currentDeviceNoun(userAgent = navigator.userAgent): 'Mac' | 'PC' | 'computer' {
  if (/Macintosh|Mac OS X/i.test(userAgent)) return 'Mac';
  return /Windows/.test(userAgent) ? 'PC' : 'computer';
}
