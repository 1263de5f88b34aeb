import { mkdtemp, realpath, writeFile } from "node:fs/promises";
import { request } from "node:http";
import { join } from "node:path";
import { expect, test, vi } from "vitest";
import { prepareLocalDaemon } from "../../tests/local-daemon.ts";

const local = prepareLocalDaemon();
/** For what the shell does by itself, however busy the machine is. */
const patience = 20_000;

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
  const path = await mkdtemp(join(await realpath(local.home), "project-"));
  const serve = `require("http").createServer((_, answer) => answer.end("Hello")).listen(process.env.RUVAK_PORT)`;
  await writeFile(join(path, "serve.cjs"), serve);
  const scripts = {
    check: { command: ["echo Two are wrong", "exit 3"] },
    page: { type: "service", command: "exec node serve.cjs" },
    odd: {},
  };
  const worktree = { servicePorts: { range: "21000-21999" } };
  await writeFile(join(path, "ruvak.json"), JSON.stringify({ worktree, scripts }));
  const client = await local.connect();
  const { workspace } = await client.createWorkspace({ source: { kind: "directory", path } });
  const { id } = workspace!;
  const read = async () => (await client.fetchWorkspaces()).entries.find((entry) => entry.id === id)!.scripts;
  expect(await read()).toMatchObject([
    { scriptName: "check", type: "script", lifecycle: "stopped", exitCode: null },
    { scriptName: "page", type: "service", lifecycle: "stopped", port: null },
  ]);

  for (const name of ["constructor", "exit 0"])
    expect(await client.startWorkspaceScript(id, name)).toMatchObject({
      terminalId: null,
      error: expect.stringMatching(/no script/),
    });
  await client.startWorkspaceScript(id, "check");
  await vi.waitFor(
    async () => expect((await read())[0]).toMatchObject({ lifecycle: "stopped", exitCode: 3 }),
    patience,
  );
  const ended = (await read())[0]!.terminalId!;
  expect((await client.captureTerminal(ended)).lines.join("\n")).toMatch(/Two are wrong\s+Ended with exit code 3/);
  const { terminalId: again } = await client.startWorkspaceScript(id, "check");
  expect((await client.listTerminals(path)).terminals.map((terminal) => terminal.id)).toEqual([again]);
  await vi.waitFor(async () => expect((await read())[0]!.lifecycle).toBe("stopped"), patience);
  expect(await client.killTerminal(again!)).toMatchObject({ success: true });

  const { terminalId } = await client.startWorkspaceScript(id, "page");
  expect(await client.startWorkspaceScript(id, "page")).toMatchObject({ error: expect.stringMatching(/already/) });
  await vi.waitFor(async () => expect((await read())[1]).toMatchObject({ health: "healthy", terminalId }), patience);
  const { localProxyUrl, port } = (await read())[1]!;
  expect(String(port)).toMatch(/^21\d{3}$/);
  expect(localProxyUrl).toMatch(/^http:\/\/page\.project-[\w-]+\.localhost:\d+$/);
  expect(await visit(localProxyUrl!)).toBe("Hello");
  expect(await visit(localProxyUrl!.replace("page.", "other."))).toMatch(/No service/);
  await client.killTerminal(terminalId!);
  await vi.waitFor(async () => expect((await read())[1]).toMatchObject({ lifecycle: "stopped", port: null }), patience);
});
