import { usePathname } from "expo-router";
import { useHosts } from "@/host-runtime/use-hosts";
import { parseServerIdFromPathname } from "@/navigation/host-routes";
import { useStoreReady } from "./start-up/bootstrap-provider";

const screensWithChrome = new Set(["/open-project", "/new", "/sessions", "/schedules"]);

/** Whether the list of agents belongs beside this screen. The first steps and the settings stand alone. */
export function useHasAppChrome(): boolean {
  const pathname = usePathname();
  const serverId = parseServerIdFromPathname(pathname);
  const isOfHost = useHosts().some((host) => host.serverId === serverId);
  return useStoreReady() && (isOfHost || screensWithChrome.has(pathname));
}
