import { execFile } from "node:child_process";
import { LRUCache } from "../../../src/base/lru-cache.ts";
import { forgeFromRemoteUrl, parseRemoteUrl } from "../../../src/protocol/forge-links.ts";
import { readCommandEnvironment } from "../command-environment.ts";

/** In milliseconds. People write another name into their settings for SSH seldom. */
const answerHolds = 10 * 60_000;
const answers = new LRUCache<string, { until: number; host: Promise<string> }>(100);

/** What a name stands for in the person's settings for SSH. This only reads them. */
function findHost(name: string): Promise<string> {
  const known = answers.get(name);
  if (known && Date.now() < known.until) return known.host;
  const host = new Promise<string>((resolve) => {
    const options = { env: readCommandEnvironment(), timeout: 5000 };
    execFile("ssh", ["-G", name], options, (_, settings) => resolve(/^hostname (\S+)$/m.exec(settings)?.[1] ?? name));
  });
  answers.set(name, { until: Date.now() + answerHolds, host });
  return host;
}

/**
 * People with several accounts at one forge give it a name for each, such as "github.com-work", which only SSH knows. This
 * gives the remote's address with the forge's own name in it, by which its pages and its program can be found.
 */
export async function withForgesName(remoteUrl: string): Promise<string> {
  const name = /^(https?|git|file):/i.test(remoteUrl) ? undefined : parseRemoteUrl(remoteUrl)?.host;
  // A stranger may have written it: it must be no option.
  if (!name || !/^[a-z\d][\w.-]*$/i.test(name)) return remoteUrl;
  const host = await findHost(name);
  if (host === name || !forgeFromRemoteUrl(`ssh://${host}/a`)) return remoteUrl;
  return remoteUrl.replace(new RegExp(`(^|[@/])${name.replaceAll(".", "\\.")}(?=[:/])`, "i"), `$1${host}`);
}
