/*
 * Tries the scripts that a project names in its ruvak.json, against a local daemon with real
 * processes. Each test writes a project into a fresh folder, opens it as a workspace, starts
 * scripts by name and polls the workspace list until the expected state shows. The tests cover
 * plain scripts and services with their ports and local addresses, two workspaces that want the
 * same port, and services that crash or return after a restart. Since processes take time, states
 * are awaited with vi.waitFor and not read once.
 */
import { mkdtemp, readFile, realpath, writeFile } from "node:fs/promises";
import { request } from "node:http";
import { join } from "node:path";
import { expect, test, vi } from "vitest";
import { prepareLocalDaemon } from "../../tests/local-daemon.ts";

const local = prepareLocalDaemon();

/** As a browser does, for whom every name below "localhost" is this machine. */
function visit(url: string): Promise<string> {
  const { host, port } = new URL(url);
  return new Promise((resolve, reject) => {
    request({ host: "127.0.0.1", port, headers: { host } }, (answer) => {
      let text = "";
      answer.setEncoding("utf8").on("data", (part) => (text += part));
      answer.on("end", () => resolve(text));
    })
      .on("error", reject)
      .end();
  });
}

test("a project's scripts run by their names, and a service gets an address", async () => {
  // The real path is used so that cwd comparisons, as in listTerminals below, don't fail over a
  // symbolic link in the home folder.
  const path = await mkdtemp(join(await realpath(local.home), "project-"));
  // The server listens on the port it finds in its environment, which the daemon has to provide.
  const serve = `require("http").createServer((_, answer) => answer.end("Hello")).listen(process.env.RUVAK_PORT)`;
  await writeFile(join(path, "serve.cjs"), serve);
  // "check" has a list of commands and ends with 3, "page" is a service, and "odd" has no command
  // and so must be missing from the list read below.
  const scripts = {
    check: { command: ["echo Two are wrong", "exit 3"] },
    page: { type: "service", command: "exec node serve.cjs" },
    odd: {},
  };
  // Limits the ports for services to 21000 to 21999, which the port's pattern is later checked
  // against.
  const worktree = { servicePorts: { range: "21000-21999" } };
  await writeFile(join(path, "ruvak.json"), JSON.stringify({ worktree, scripts }));
  const client = await local.connect();
  const { workspace } = await client.createWorkspace({ source: { kind: "directory", path } });
  const { id } = workspace!;
  // Fetches anew on each call, so it can be polled.
  const read = async () => (await client.fetchWorkspaces()).entries.find((entry) => entry.id === id)!.scripts;
  expect(await read()).toMatchObject([
    { scriptName: "check", type: "script", lifecycle: "stopped", exitCode: null },
    { scriptName: "page", type: "service", lifecycle: "stopped", port: null },
  ]);

  // "constructor" exists on plain objects by inheritance, and "exit 0" is a command and not a
  // name. Neither may count as a script.
  for (const name of ["constructor", "exit 0"])
    expect(await client.startWorkspaceScript(id, name)).toMatchObject({
      terminalId: null,
      error: expect.stringMatching(/no script/),
    });
  await client.startWorkspaceScript(id, "check");
  await vi.waitFor(async () => expect((await read())[0]).toMatchObject({ lifecycle: "stopped", exitCode: 3 }));
  // The terminal of an ended script remains, and its output and exit code can still be read.
  const ended = (await read())[0]!.terminalId!;
  expect((await client.captureTerminal(ended)).lines.join("\n")).toMatch(/Two are wrong\s+Ended with exit code 3/);
  const { terminalId: again } = await client.startWorkspaceScript(id, "check");
  // The second run has taken the place of the first: the ended terminal is gone from the list and
  // the new one is alone in it.
  expect((await client.listTerminals(path)).terminals.map((terminal) => terminal.id)).toEqual([again]);
  await vi.waitFor(async () => expect((await read())[0]!.lifecycle).toBe("stopped"));
  // The script has ended by now, yet its terminal can still be closed.
  expect(await client.killTerminal(again!)).toMatchObject({ success: true });

  const { terminalId } = await client.startWorkspaceScript(id, "page");
  // A second start of a running service is refused, where an ended script could be run again.
  expect(await client.startWorkspaceScript(id, "page")).toMatchObject({ error: expect.stringMatching(/already/) });
  // Waits for healthy and not just running, since the visit below needs the server to be
  // listening.
  await vi.waitFor(async () => expect((await read())[1]).toMatchObject({ health: "healthy", terminalId }));
  const { localProxyUrl, port } = (await read())[1]!;
  expect(String(port)).toMatch(/^21\d{3}$/);
  // The address is made of the script's name and the folder's, below localhost.
  expect(localProxyUrl).toMatch(/^http:\/\/page\.project-[\w-]+\.localhost:\d+$/);
  expect(await visit(localProxyUrl!)).toBe("Hello");
  // The same project with another script's name reaches the daemon but no service.
  expect(await visit(localProxyUrl!.replace("page.", "other."))).toMatch(/No service/);

  // To a phone that name would be the phone itself. It comes as by a proxy, which says for whom it asks.
  const headers = { "x-forwarded-for": "192.0.2.1" };
  // The header has to go in as the socket is opened, so the client is given its own way to make a
  // WebSocket.
  const phone = local.createClient({ webSocketFactory: ({ url }) => Reflect.construct(WebSocket, [url, { headers }]) });
  await phone.connect();
  const [, seen] = (await phone.fetchWorkspaces()).entries.find((entry) => entry.id === id)!.scripts;
  // The port is still told, but no address that would work on this machine alone.
  expect(seen).toMatchObject({ port, localProxyUrl: null, proxyUrl: null });

  await client.killTerminal(terminalId!);
  await vi.waitFor(async () => expect((await read())[1]).toMatchObject({ lifecycle: "stopped", port: null }));
});

test("two worktrees' services can't both have the port that the project names", async () => {
  const client = await local.connect();
  // Both workspaces are made at the same time, each in its own folder but with the same fixed
  // port.
  const services = ["one", "other"].map(async () => {
    const path = await mkdtemp(join(await realpath(local.home), "project-"));
    const scripts = { page: { type: "service", command: "sleep 60", port: 20999 } };
    await writeFile(join(path, "ruvak.json"), JSON.stringify({ scripts }));
    return (await client.createWorkspace({ source: { kind: "directory", path } })).workspace!.id;
  });
  const [one, other] = await Promise.all(services);
  const { terminalId } = await client.startWorkspaceScript(one!, "page");
  // The refusal names the port, so that a person can see what is in the way.
  expect(await client.startWorkspaceScript(other!, "page")).toMatchObject({
    terminalId: null,
    error: expect.stringContaining("20999"),
  });
  await client.killTerminal(terminalId!);
  // The port may not be free the moment the terminal is killed, so the start is tried again until
  // it succeeds.
  await vi.waitFor(async () => {
    expect(await client.startWorkspaceScript(other!, "page")).toMatchObject({ error: null });
  });
});

test("a service that crashes starts again until somebody stops it, and comes back after a restart", async () => {
  const path = await mkdtemp(join(await realpath(local.home), "project-"));
  // Each run adds a line to a file and then fails with 7, so the file's lines count the starts.
  const scripts = { page: { type: "service", command: "echo run >> runs; exit 7" }, other: { command: "sleep 60" } };
  await writeFile(join(path, "ruvak.json"), JSON.stringify({ scripts }));
  let client = await local.connect();
  const { id } = (await client.createWorkspace({ source: { kind: "directory", path } })).workspace!;
  const read = async () => (await client.fetchWorkspaces()).entries.find((entry) => entry.id === id)!.scripts;
  // Each line ends with a line break, so splitting gives one part too many: two runs give three
  // parts, less one is 2. Before the first run the file is missing and this rejects, which waitFor
  // takes as a reason to try again.
  const countRuns = async () => (await readFile(join(path, "runs"), "utf8")).split("\n").length - 1;
  const { terminalId } = await client.startWorkspaceScript(id, "page");
  await client.startWorkspaceScript(id, "other");
  await vi.waitFor(async () => expect(await countRuns()).toBe(2));
  // Between crashes the service still counts as running, but unhealthy, and keeps its terminal.
  await vi.waitFor(async () =>
    expect((await read())[0]).toMatchObject({ lifecycle: "running", health: "unhealthy", terminalId }),
  );
  expect((await client.captureTerminal(terminalId!)).lines.join("\n")).toContain("Ended with exit code 7");

  local.daemon.host.world.scripts.doServicesReturn = true; // As "Restart daemon" has it.
  await local.restart();
  // The old client belonged to the daemon before the restart. Since read uses the variable, it
  // follows the new one.
  client = await local.connect();
  await vi.waitFor(async () => expect((await read())[0]!.lifecycle).toBe("running"));
  const [back, other] = await read();
  // "other" was running too, but it is a plain script, and those don't come back.
  expect(other!.lifecycle).toBe("stopped");
  await client.killTerminal(back!.terminalId!);
  await vi.waitFor(async () => expect((await read())[0]!.lifecycle).toBe("stopped"));
  // Counted after the stop. A restart that was still planned would add a line during the wait and
  // break the comparison.
  const before = await countRuns();
  await new Promise((resolve) => setTimeout(resolve, 1500));
  expect(await countRuns()).toBe(before);
  await local.restart();
  client = await local.connect();
  // A service that somebody stopped stays stopped across a restart as well.
  expect((await read())[0]!.lifecycle).toBe("stopped");
});
