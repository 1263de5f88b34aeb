import { readUrl } from "@/base/read-url";
import {
  parseConnectionUri,
  serializeConnectionUri,
  serializeConnectionUriForStorage,
} from "@/host-runtime/addresses/connection-uri";
import { formatHostPort } from "@/host-runtime/addresses/endpoint";
import { readInitialDaemonConnectionHint } from "@/host-runtime/store/initial-connection-hint";
import type { DirectConnectionLabels } from "./direct-connection-labels";

/** The fields as typed. */
export interface DirectConnectionDraft {
  host: string;
  port: string;
  useTls: boolean;
  password: string;
}

export const emptyDirectConnectionDraft: DirectConnectionDraft = {
  host: "",
  port: "6767",
  useTls: false,
  password: "",
};

export interface PreparedDirectConnection {
  /** For people to read: without the password. */
  uri: string;
  endpoint: string;
  useTls: boolean;
  password?: string;
}

export function isIpv6Host(host: string): boolean {
  return host.includes(":") && !host.startsWith("[") && !host.endsWith("]");
}

/** A page's address, as the daemon prints its own, tells the port and whether there is TLS; one without "http" the port. */
export function takePageAddressApart(draft: DirectConnectionDraft): DirectConnectionDraft {
  const text = draft.host.trim();
  const [, name, ownPort] = /^([^:/]+):(\d+)$/.exec(text) ?? [];
  if (name && ownPort) return { ...draft, host: name, port: ownPort };
  const url = /^https?:\/\//i.test(text) ? readUrl(text) : null;
  if (!url) return draft;
  const { hostname, port, protocol } = url;
  const useTls = protocol === "https:";
  return { ...draft, host: hostname, port: port || (useTls ? "443" : "80"), useTls };
}

/** The daemon that has served the page: it could not be saved by itself, most likely for want of its password. */
export function suggestFirstHost(): DirectConnectionDraft {
  const hint = readInitialDaemonConnectionHint();
  if (!hint) return emptyDirectConnectionDraft;
  const host = `${hint.useTls ? "https" : "http"}://${hint.listen}`;
  return takePageAddressApart({ ...emptyDirectConnectionDraft, host });
}

/** Holds the password in clear. Throws one of the labels for fields that name no address. */
export function buildConnectionUriFromDraft(typed: DirectConnectionDraft, labels: DirectConnectionLabels): string {
  const { useTls, password, ...address } = takePageAddressApart(typed);
  const host = address.host.trim();
  if (!host) throw new Error(labels.hostRequired);
  const port = Number(address.port.trim());
  if (!Number.isInteger(port) || port < 1 || port > 65_535) throw new Error(labels.invalidPort);
  return serializeConnectionUriForStorage({
    host,
    port,
    isIpv6: isIpv6Host(host),
    useTls,
    ...(password && { password }),
  });
}

export function prepareDirectConnection(
  draft: DirectConnectionDraft,
  labels: DirectConnectionLabels,
): PreparedDirectConnection {
  const connection = parseConnectionUri(buildConnectionUriFromDraft(draft, labels));
  const { useTls, password } = connection;
  return {
    uri: serializeConnectionUri(connection),
    endpoint: formatHostPort(connection),
    useTls,
    ...(password && { password }),
  };
}

/** Throws for any other text. */
export function draftFromConnectionUri(uri: string): DirectConnectionDraft {
  const { host, port, useTls, password = "" } = parseConnectionUri(uri);
  return { host, port: String(port), useTls, password };
}
