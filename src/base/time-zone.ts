/** By its IANA name, such as "Europe/Berlin". */
export function getDeviceTimeZone(): string {
  return new Intl.DateTimeFormat().resolvedOptions().timeZone;
}
