/*
 * Runs real clients against a local daemon and cuts the connection at chosen moments of a
 * creation. A test names the turns at which the line is lost, the hooks in the host and the
 * creation's own news trigger them, and the client has to recover by itself. What counts at the
 * end is what the host holds, not only what the client was told.
 */
import { randomUUID } from "node:crypto";
import { mkdir } from "node:fs/promises";
import { join } from "node:path";
import { beforeEach, expect, test } from "vitest";
import { prepareLocalDaemon } from "../../../tests/local-daemon.ts";

// Over a real socket that is lost while something is made.

const local = prepareLocalDaemon();
let cwd: string;
beforeEach(async () => {
  cwd = join(local.home, "work", randomUUID());
  await mkdir(cwd, { recursive: true });
});

/** Loses the line at each of these turns, once. */
function loseLineAt(turns: string[]) {
  const { faults } = local.daemon.host;
  const left = new Set(turns);
  const turn = (name: string) => {
    // A name is used up by its first match. The same request passes when it is sent again on the
    // next line, so the client can get through.
    if (!left.delete(name)) return false;
    local.daemon.sessions.drop();
    return true;
  };
  faults.beforeRequest = ({ type }) => {
    // Throwing keeps the request from being handled, while the turn below drops the line and lets
    // the host go on with it.
    if (turn(`${type} never arrives`)) throw new Error("Lost on the way");
    turn(`${type} arrives`);
  };
  faults.beforeAnswer = ({ type }) => void turn(`${type} is done`);
  return { left, turn };
}

const request = "workspace.create.request";
const recovery = "creation.subscribe.request";

// The last row runs so: the request is lost, the answer to the recovery is lost on the next line,
// and on the third the request is sent again but its answer can't come back. A fourth line has to
// bring the result.
test.each([
  ["before the host hears of it", [`${request} never arrives`]],
  ["as the host begins", [`${request} arrives`]],
  ["between the workspace and its agent", ["workspace_ready"]],
  ["before the answer", [`${request} is done`]],
  ["twice: the question what has become of it is lost too", [`${request} is done`, `${recovery} never arrives`]],
  [
    "three times, the last as it is asked for anew",
    [`${request} never arrives`, `${recovery} is done`, `${request} arrives`],
  ],
])("a workspace and its agent are made once, though the line is lost %s", async (_, turns) => {
  const client = await local.connect();
  const lost = loseLineAt(turns);
  const { workspace, agent } = await client.createWorkspace({
    source: { kind: "directory", path: cwd },
    agent: { config: { provider: "claude", cwd }, initialPrompt: "Hello", labels: {} },
    // Phases are turns too: this is how "workspace_ready" drops the line between the two steps.
    onEvent: ({ phase }) => void lost.turn(phase),
  });
  // Each planned loss must have happened, or the row would pass without having tested it.
  expect([...lost.left]).toEqual([]);
  const { agents, workspaces } = local.daemon.host.world;
  // The folder is new for each test, so filtering by it counts only what this one made. A second
  // workspace would show as a second id.
  const made = workspaces.directory.entries.filter(({ workspaceDirectory }) => workspaceDirectory === cwd);
  expect(made.map(({ id }) => id)).toEqual([workspace?.id]);
  expect(agents.all.filter(({ snapshot }) => snapshot.cwd === cwd).map(({ snapshot }) => snapshot.id)).toEqual([
    agent?.id,
  ]);
});

test("a creation that failed while the line was lost is not reported done", async () => {
  const client = await local.connect();
  loseLineAt(["agent.create.request is done"]);
  // This folder is never created, so the host refuses; the refusal has to reach the client through
  // the recovery, as the line goes before the answer.
  const config = { provider: "claude", cwd: join(cwd, "missing") };
  await expect(client.createAgent(config)).rejects.toThrow("There is no folder");
});

test("a later client finds what was made, also on a daemon that was started anew, and makes nothing by asking", async () => {
  const key = { idempotencyKey: randomUUID() };
  const made = await (await local.connect()).createAgent({ provider: "claude", cwd, initialPrompt: "Hello", ...key });
  // Each question comes from a newly connected client, which has no creation of its own under way
  // to join.
  const ask = async (idempotencyKey: string) =>
    (await (await local.connect()).findCreatedAgent("agent", idempotencyKey))?.id;
  expect([await ask(key.idempotencyKey), await ask("unknown")]).toEqual([made.id, undefined]);
  await local.restart();
  // Asking for "unknown" again would give an id if the first question had made something.
  expect([await ask(key.idempotencyKey), await ask("unknown")]).toEqual([made.id, undefined]);
});

test("an old host can't tell what has become of a creation, so its loss is told", async () => {
  local.daemon.host.faults.withoutFeatures = true;
  const client = await local.connect();
  loseLineAt(["create_agent_request arrives"]);
  // Without the feature the creation is not recoverable, so the lost connection rejects it at once
  // instead of leaving it to wait for the next line.
  await expect(client.createAgent({ provider: "claude", cwd })).rejects.toMatchObject({
    code: "DAEMON_CONNECTION_LOST",
  });
});
