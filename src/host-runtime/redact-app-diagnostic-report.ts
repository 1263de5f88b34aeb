import { isLoopbackHost, parseHostPort } from "./addresses/endpoint";
import type { HostConnection } from "./hosts/host-connection";
import type { HostProfile } from "./hosts/host-profile";

const redacted = "[redacted]";

const parameter = /([?&](?:password|token|secret|key|publicKey|daemonPublicKeyB64)=)[^&\s"']+/gi;
/** The scheme before a credential belongs to the value. */
const authorization = /(authorization\\*["']?\s*[:=]\s*)("[^"]+"|'[^']+'|[^\s,}"']+[ \t]+[^\s,}]+|[^\s,}]+)/gi;
/** A parameter that is masked already would take those after it along. */
const pair =
  /((?:password|token|secret|api[_-]?key|daemonPublicKeyB64|relayKey)\\*["']?\s*[:=]\s*)(?!\[redacted\]&)("[^"]+"|'[^']+'|[^\s,}]+)/gi;

function listAddresses(connection: HostConnection): string[] {
  switch (connection.type) {
    case "directTcp":
      return [connection.endpoint];
    case "relay":
      return [connection.relayEndpoint, connection.daemonPublicKeyB64];
    case "directSocket":
    case "directPipe":
      return [connection.path];
    case "remoteSsh":
      return [connection.host];
  }
}

function collectSensitiveHostValues({ password, connections }: HostProfile): string[] {
  return [password ?? "", ...connections.flatMap((connection) => [connection.id, ...listAddresses(connection)])];
}

/** The names of machines alone, without port or user. Everybody has a loopback address. */
function listMachines({ connections }: HostProfile): string[] {
  return connections.flatMap((connection) => {
    if (connection.type === "remoteSsh") return connection.host.replace(/^.*@/, "");
    if (connection.type !== "directTcp") return [];
    const { host } = parseHostPort(connection.endpoint);
    return isLoopbackHost(host) ? [] : host;
  });
}

/** As a word of its own: a short name is a part of many others. */
function maskName(text: string, name: string): string {
  const escaped = name.replaceAll(/[^\w]/g, "\\$&");
  return text.replaceAll(new RegExp(`(?<![\\w.-])${escaped}(?![\\w-])`, "gi"), redacted);
}

function maskValues(report: string, hosts: readonly HostProfile[]): string {
  return [...new Set(hosts.flatMap(collectSensitiveHostValues))]
    .filter((value) => value.trim())
    .toSorted((one, other) => other.length - one.length) // Else a short one could leave the end of a longer one.
    .reduce((text, value) => text.replaceAll(value, redacted), report);
}

/** Takes out of a text that leaves the app what would let others in, or tell them where to knock. */
export function redactAppDiagnosticReport(report: string, hosts: readonly HostProfile[]): string {
  const withoutMachines = hosts.flatMap(listMachines).reduce(maskName, maskValues(report, hosts));
  return withoutMachines
    .replace(/ruvak:\/\/\S*/gi, `ruvak://${redacted}`)
    .replace(parameter, `$1${redacted}`)
    .replace(authorization, `$1${redacted}`)
    .replace(pair, `$1${redacted}`);
}
