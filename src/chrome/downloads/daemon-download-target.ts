import { utf8ToBytes } from "@noble/ciphers/utils.js";
import { fromByteArray } from "base64-js";
import { buildDaemonWebSocketUrl } from "@/host-runtime/addresses/endpoint";
import type { HostProfile } from "@/host-runtime/hosts/host-profile";

export interface DownloadCredentials {
  username: string;
  password: string;
}

/** Where a host serves its files. All is null when it can't be reached directly. */
export interface DaemonDownloadTarget {
  /** Without a path, and without credentials. */
  baseUrl: string | null;
  authHeader: string | null;
  authCredentials: DownloadCredentials | null;
}

const nowhere: DaemonDownloadTarget = { baseUrl: null, authHeader: null, authCredentials: null };

/** By the first direct connection, whatever way the host is reached at the moment: the others carry no files. */
export function resolveDaemonDownloadTarget(
  daemonProfile: Pick<HostProfile, "connections"> | undefined,
): DaemonDownloadTarget {
  const direct = daemonProfile?.connections.find(({ type }) => type === "directTcp");
  if (direct?.type !== "directTcp") return nowhere;
  try {
    const url = new URL(buildDaemonWebSocketUrl(direct.endpoint, direct).replace(/^ws/, "http"));
    if (!url.username && !url.password) return { ...nowhere, baseUrl: url.origin };
    const username = decodeURIComponent(url.username);
    const password = decodeURIComponent(url.password);
    const encoded = fromByteArray(utf8ToBytes(`${username}:${password}`));
    return { baseUrl: url.origin, authHeader: `Basic ${encoded}`, authCredentials: { username, password } };
  } catch {
    return nowhere;
  }
}

export function buildDownloadUrl(baseUrl: string, token: string, credentials: DownloadCredentials | null): string {
  const url = new URL("/api/files/download", baseUrl);
  url.searchParams.set("token", token);
  if (credentials) Object.assign(url, credentials);
  return url.href;
}
