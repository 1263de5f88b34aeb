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

/** Takes out of a text that leaves the app what would let others in, or tell them where to knock. */
export function redactAppDiagnosticReport(report: string, hosts: readonly HostProfile[]): string {
  return [...new Set(hosts.flatMap(collectSensitiveHostValues))]
    .filter((value) => value.trim())
    .toSorted((one, other) => other.length - one.length) // One may begin like another, and would leave its end.
    .reduce((text, value) => text.replaceAll(value, redacted), report)
    .replace(/ruvak:\/\/\S*/gi, `ruvak://${redacted}`)
    .replace(parameter, `$1${redacted}`)
    .replace(authorization, `$1${redacted}`)
    .replace(pair, `$1${redacted}`);
}
