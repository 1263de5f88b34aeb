// A host password goes with the request for the socket: as an `Authorization` header, and, since pages can't set
// headers, as a subprotocol. The daemon has to select that subprotocol, or the client fails the connection.

export const BEARER_HEADER_PREFIX = "Bearer ";
export const BEARER_PROTOCOL_PREFIX = "ruvak.bearer.";
