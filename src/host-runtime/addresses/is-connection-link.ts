/** Whether a link names a host to connect to: an offer or a relay's address, under whatever scheme it comes. */
export function isConnectionLink(url: string): boolean {
  return /#offer=|#connect=|^relay:\/\//.test(url);
}
