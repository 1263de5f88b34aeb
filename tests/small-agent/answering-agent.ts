import { existsSync, readFileSync, writeFileSync } from "node:fs";
import { homedir } from "node:os";
import { join } from "node:path";
import { Readable, Writable } from "node:stream";
import { setTimeout as wait } from "node:timers/promises";
import { agent, ndJsonStream } from "@agentclientprotocol/sdk";

// Answers questions with the words in the file "answer" of the folder that it is given, in which [ and ] stand for the
// marks between which the answer is wanted. Words that begin with "tool" come after one. The question goes into "asked"
// there, and while there is a file "hold", the answer has to wait. As some agents do, it keeps the session.

const folder = process.argv[2] ?? "";
const place = (name: string) => join(folder, name);
let count = 0;

process.stdin.once("close", () => process.exit());
agent({ name: "answering" })
  .onRequest("initialize", () => ({
    protocolVersion: 1,
    agentCapabilities: { sessionCapabilities: { list: {}, resume: {} } },
  }))
  .onRequest("session/new", ({ params: { cwd } }) => {
    writeFileSync(place("session"), cwd);
    return { sessionId: `${(count += 1)}` };
  })
  .onRequest("session/list", () => ({
    sessions: [
      { sessionId: "kept", cwd: readFileSync(place("session"), "utf8"), title: "A question" },
      { sessionId: "own", cwd: homedir(), title: "A conversation" },
    ],
  }))
  .onNotification("session/cancel", () => {})
  .onRequest("session/prompt", async ({ params: { sessionId, prompt }, client }) => {
    const question = prompt.map((block) => (block.type === "text" ? block.text : "")).join("");
    const [, end = "", start = ""] = /(<\/answer-\w+>).*?(<answer-\w+>)/.exec(question) ?? [];
    writeFileSync(place("asked"), question);
    while (existsSync(place("hold"))) await wait(10);
    const words = readFileSync(place("answer"), "utf8");
    if (words.startsWith("tool")) {
      const call = { toolCallId: "1", title: "Read ~/.ssh/config", kind: "read", status: "completed" } as const;
      await client.notify("session/update", { sessionId, update: { sessionUpdate: "tool_call", ...call } });
    }
    const text = words.replace("[", start).replace("]", end);
    const update = { sessionUpdate: "agent_message_chunk", content: { type: "text", text } } as const;
    await client.notify("session/update", { sessionId, update });
    return { stopReason: "end_turn" };
  })
  .connect(ndJsonStream(Writable.toWeb(process.stdout), Readable.toWeb(process.stdin) as ReadableStream<Uint8Array>));
