import { buffer } from "node:stream/consumers";
import { beforeAll, expect, test } from "vitest";
import { joinFamilies, messages } from "../../daemon/handlers/messages.ts";
import { prepareLocalDaemon } from "../../tests/local-daemon.ts";
import { encodeTerminalStreamFrame, TerminalStreamOpcode } from "../protocol/wire/terminal-stream-frame.ts";

// Over a real socket that does what a bad line does. The host keeps one file, and its terminal repeats what is typed.

const local = prepareLocalDaemon();
const upload = {
  bytes: Uint8Array.from({ length: 300_000 }, (_, index) => index % 251),
  fileName: "a",
  mimeType: "x/y",
};
let kept = Buffer.alloc(0);

beforeAll(() => {
  const handlers: Parameters<typeof joinFamilies>[0][number]["handlers"] = {
    async "file.upload.request"(_, request) {
      kept = await buffer(request.upload!);
      return { file: null, error: null };
    },
    async file_explorer_request(_, { sendFile }) {
      const metadata = { mime: "x/y", size: kept.length, encoding: "binary", modifiedAt: "now" };
      await sendFile(metadata, [kept.subarray(0, 7), kept.subarray(7)]);
      return undefined;
    },
    subscribe_terminal_request: ({ terminalId }, { subscribe }) => ({
      subscriptionId: subscribe(() => () => {}, terminalId),
      terminalId,
      slot: 1,
      error: null,
    }),
    terminal_input({ message }, { sendBytes }) {
      const data = Buffer.from("data" in message ? message.data : "");
      sendBytes(encodeTerminalStreamFrame({ opcode: TerminalStreamOpcode.Output, slot: 1, data }));
      return undefined;
    },
  };
  local.daemon.host.messages = joinFamilies([messages, { handlers }]);
});

test("a file comes back as it was sent, or not at all", async () => {
  const client = await local.connect();
  await client.uploadFile(upload);
  const { bytes } = await client.readFile("/", "a");
  expect(Buffer.compare(bytes, upload.bytes)).toBe(0);
  local.daemon.host.faults.cutFilesAt = 1000;
  await expect(client.readFile("/", "a")).rejects.toThrow("The file did not arrive whole. Try again.");
});

test("an upload that is torn fails, leaves no half of a file, and can be made again", async () => {
  const client = await local.connect();
  kept = Buffer.alloc(0);
  local.daemon.host.faults.beforeRequest = () => local.daemon.sessions.drop();
  await expect(client.uploadFile(upload)).rejects.toMatchObject({ code: "DAEMON_CONNECTION_LOST" });
  expect(kept.length).toBe(0);
  local.daemon.host.faults = {};
  await client.connect();
  await client.uploadFile(upload);
  expect(kept.length).toBe(300_000);
});

test("a terminal goes on after the line was lost", async () => {
  const client = await local.connect();
  let shown = "";
  const terminal = client.observeTerminal("t", (message) => {
    if (message.type === "output") shown += Buffer.from(message.data).toString();
  });
  const type = async (data: string) => {
    const echo = client.waitForTerminalStreamEvent(() => true);
    client.sendTerminalInput("t", { type: "input", data });
    await echo;
  };
  await terminal.ready;
  await type("before ");
  const restored = new Promise((resolve) => terminal.subscribe({ snapshot: resolve, update() {} }));
  local.daemon.sessions.drop();
  await restored;
  await type("after");
  expect(shown).toBe("before after");
  await terminal.release();
});
