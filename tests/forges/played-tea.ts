import { chmod, mkdir, writeFile } from "node:fs/promises";
import { join } from "node:path";

/**
 * Writes a program that stands in for `tea`, of which many systems still have a version that can't pass on a request. Like
 * the newer ones it prints what the site has answered, and the status and headers apart from that.
 */
export async function writePlayedTea(folder: string, url: string): Promise<void> {
  await mkdir(folder, { recursive: true });
  const file = join(folder, "tea");
  await writeFile(file, `#!${process.execPath}\n(${playTea.toString()})(${JSON.stringify(url)});\n`);
  await chmod(file, 0o755);
}

/** Runs in a process of its own, so it can't use anything of this file. */
async function playTea(url: string): Promise<void> {
  const { argv, stdin, stdout, stderr } = process;
  const find = (name: string) => (argv.includes(name) ? argv[argv.indexOf(name) + 1] : undefined);
  if (argv[2] === "login") {
    stdout.write(JSON.stringify([{ name: "here", url, ssh_host: "ssh.gitea.example:2222", user: "mara" }]));
    return;
  }
  if (argv.includes("--help")) return;
  if (argv[2] !== "api" || find("--login") !== "here") {
    stderr.write(`Error: Login name '${find("--login")}' does not exist\n`);
    process.exitCode = 1;
    return;
  }
  let body: string | undefined;
  if (find("--data") === "@-") {
    body = "";
    for await (const chunk of stdin) body += String(chunk);
  }
  const headers = { authorization: "token played-tea" };
  const reply = await fetch(`${url}/api/v1/${argv.at(-1)}`, {
    method: find("--method") ?? "GET",
    headers,
    body: body!,
  });
  stderr.write(`HTTP/1.1 ${reply.status} ${reply.statusText}\n`);
  for (const [name, value] of reply.headers) stderr.write(`${name}: ${value}\n`);
  stderr.write("\n");
  stdout.write(await reply.text());
}
