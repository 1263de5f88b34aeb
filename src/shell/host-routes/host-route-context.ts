import { createContext, use } from "react";

const HostRouteContext = createContext<string | null>(null);
export const HostRouteProvider = HostRouteContext;

/** The host whose address is shown; null elsewhere. */
export function useHostRouteServerId(): string | null {
  return use(HostRouteContext);
}
