import { readUrl } from "../base/read-url.ts";
import { FORGE_IDS, type ForgeId } from "./forge.ts";
import { FORGE_URL_GRAMMARS, parseRemoteUrl } from "./forge-links.ts";

/** An issue or a change request that a text speaks of by its address. */
export interface ForgeReference {
  kind: "change_request" | "issue";
  number: number;
}

/** The sites that belong to one company: there the forge is known for certain. */
const cloudHosts: Partial<Record<ForgeId, string>> = {
  github: "github.com",
  gitlab: "gitlab.com",
  gitea: "gitea.com",
  codeberg: "codeberg.org",
};

const normalizeHost = (host: string) =>
  host
    .toLowerCase()
    .replace(/:\d+$/, "")
    .replace(/^www\./, "");

function decodePath(path: string): string | undefined {
  try {
    return decodeURIComponent(path);
  } catch {
    return undefined;
  }
}

/** Each once, in the order of the text, and only those of the repository that has this remote. */
export function extractForgeRefs(text: string, remoteUrl: string | null | undefined): ForgeReference[] {
  const addresses = text.match(/https?:\/\/[^\s"')<>\]`、。，；：！？）】」』》]+/gi);
  const remote = addresses && parseRemoteUrl(remoteUrl ?? null);
  const repository = remote && decodePath(remote.path)?.toLowerCase();
  if (!remote || !repository) return [];
  const host = normalizeHost(remote.host);
  const known = FORGE_IDS.filter((forge) => cloudHosts[forge] === host);
  const prefixes = (known.length > 0 ? known : FORGE_IDS).flatMap((forge) => {
    const { changeRequestInfix, issueInfix } = FORGE_URL_GRAMMARS[forge];
    return [
      { kind: "change_request" as const, prefix: repository + changeRequestInfix },
      { kind: "issue" as const, prefix: repository + issueInfix },
    ];
  });

  const found = new Map<string, ForgeReference>();
  for (const address of addresses) {
    const path = readPath(address.replace(/(?<![!,.:;])[!,.:;]+$/, ""), host);
    for (const { kind, prefix } of path ? prefixes : []) {
      // In Korean, Japanese and Chinese the sentence goes on without a space.
      const ending = path!.startsWith(prefix) ? path!.slice(prefix.length) : "";
      const [digits] = /^\d+(?=\/|$|[^ -~])/.exec(ending) ?? [];
      const number = Number(digits);
      if (!Number.isSafeInteger(number) || number < 1) continue;
      found.set(`${kind}:${number}`, { kind, number });
      break;
    }
  }
  return [...found.values()];
}

/** In lower case; nothing for a page of another site. */
function readPath(address: string, host: string): string | undefined {
  const url = readUrl(address);
  return url && normalizeHost(url.host) === host ? decodePath(url.pathname)?.toLowerCase() : undefined;
}
