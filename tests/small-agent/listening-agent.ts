import { appendFileSync } from "node:fs";
import { Readable, Writable } from "node:stream";
import { setTimeout as wait } from "node:timers/promises";
import {
  agent,
  ndJsonStream,
  type AgentContext,
  type PromptResponse,
  type SessionUpdate,
} from "@agentclientprotocol/sdk";

// A slow agent that writes down what it hears. Its arguments are the file for that, and in milliseconds how long it takes
// to start, to stop, and for each step of its work. The next one says when it hears what comes while it is at work: "step"
// at its next step, "turn" when it is done, "now" at once, for which it drops what it was at. With one more it is like
// Claude: it says whether it is at work, and begins with something by itself that long after it was done.

const [log = "", ...habits] = process.argv.slice(2);
const [start = 0, stop = 0, pace = 0] = habits.map(Number);
const hears = habits[3] ?? "step";
const rest = Number(habits[4] ?? 0);
const steps = 6;

interface Prompt {
  texts: string[];
  /** The client has heard that this had arrived. It asks that of all that it sends to an agent at work. */
  isKnown: boolean;
  /** It was there when the agent was told to stop. */
  isStopped: boolean;
  answer: (response: PromptResponse) => void;
}

/** What it does by itself. */
const ownTask: Prompt = { texts: [], isKnown: true, isStopped: false, answer() {} };
/** What has come and was not taken up yet. */
const waiting: Prompt[] = [];
let isAtWork = false;
/** Whether it was told to stop what it is at. */
const stopping = { isDue: false };
let alarm: NodeJS.Timeout | undefined;
let count = 0;

/** A line for what it hears at one go, unless it has heard that before. */
function hear(...prompts: Prompt[]): void {
  const texts = prompts.flatMap((prompt) => prompt.texts.splice(0));
  if (texts.length > 0) appendFileSync(log, `${JSON.stringify(texts)}\n`);
}

/** The client has sent these to an agent at rest, and takes them for heard: it did not know yet that it was at work. */
const hearUnknown = () => hear(...waiting.filter(({ isKnown }) => !isKnown));

/** The first ones that wait, up to one of which this is not true. */
function takeAll(what: "isKnown" | "isStopped"): Prompt[] {
  const end = waiting.findIndex((prompt) => !prompt[what]);
  return waiting.splice(0, end < 0 ? waiting.length : end);
}

async function work(first: Prompt, client: AgentContext): Promise<void> {
  const sessionId = "only";
  const tell = (update: SessionUpdate) => client.notify("session/update", { sessionId, update });
  const say = (text: string) => tell({ sessionUpdate: "agent_message_chunk", content: { type: "text", text } });
  const noteState = (state: string) => {
    if (rest > 0) void client.notify("_claude/sdkMessage", { message: { state } });
  };
  isAtWork = true;
  stopping.isDue = false;
  clearTimeout(alarm);
  hear(first);
  for (let prompt: Prompt | undefined = first; prompt; prompt = waiting.shift()) {
    noteState("running");
    const taken = [prompt];
    const unheard = prompt === first && first !== ownTask ? [] : [prompt];
    for (let step = 0; step < steps && !stopping.isDue; step += 1) {
      if (hears === "now" && step > 0 && waiting.length > 0) break;
      // As with a model, a moment passes between what it reads and what it says.
      if (unheard.length > 0) await wait(20);
      if (stopping.isDue) break;
      await say(`${step} `);
      // Only now, and not if that has failed: a daemon that had ended before could not know of it.
      if (unheard.length > 0) await wait(1);
      hear(...unheard.splice(0));
      await wait(pace);
      // Others say all in one breath: words after a call are the sign that it has taken in what came before its end.
      if (hears !== "step") continue;
      const toolCallId = `${(count += 1)}`;
      await tell({ sessionUpdate: "tool_call", toolCallId, title: "Look", kind: "other", status: "in_progress" });
      await wait(pace);
      // The others have to wait until the client knows that they have arrived: if the agent was stopped before that, the
      // client could not know whether they were heard, and would send them again.
      const more = step < steps - 1 ? takeAll("isKnown") : [];
      taken.push(...more);
      unheard.push(...more);
      await tell({ sessionUpdate: "tool_call_update", toolCallId, status: "completed" });
    }
    if (stopping.isDue) {
      await wait(stop);
      taken.push(...takeAll("isStopped"));
    }
    const isCut = stopping.isDue || (hears === "now" && waiting.length > 0);
    stopping.isDue = false;
    isAtWork = waiting.length > 0;
    for (const { answer } of taken) answer({ stopReason: isCut ? "cancelled" : "end_turn" });
    noteState("idle");
    if (isAtWork) await wait(0); // The answers go before what it says next.
    else break;
  }
  if (rest > 0 && first !== ownTask) alarm = setTimeout(() => void work(ownTask, client), rest);
}

appendFileSync(log, `"start"\n`);
process.stdin.once("close", () => {
  hearUnknown();
  process.exit();
});
await wait(start);
agent({ name: "listening" })
  .onRequest("initialize", () => ({
    protocolVersion: 1,
    agentCapabilities: { sessionCapabilities: { resume: {}, list: {} } },
  }))
  .onRequest("session/list", () => {
    for (const prompt of waiting) prompt.isKnown = true;
    return { sessions: [] };
  })
  .onRequest("session/new", () => ({ sessionId: "only" }))
  .onRequest("session/resume", () => ({}))
  .onNotification("session/cancel", () => {
    hearUnknown();
    stopping.isDue = isAtWork;
    for (const prompt of waiting) prompt.isStopped = true;
  })
  .onRequest("session/prompt", ({ params: { prompt }, client }) => {
    // Of a long text the beginning is enough.
    const texts = prompt.map((block) => (block.type === "text" ? block.text.replaceAll(/ long .*/g, "") : block.type));
    return new Promise((answer) => {
      const heard = { texts, isKnown: false, isStopped: false, answer };
      if (isAtWork) waiting.push(heard);
      else void work(heard, client);
    });
  })
  .connect(ndJsonStream(Writable.toWeb(process.stdout), Readable.toWeb(process.stdin) as ReadableStream<Uint8Array>));
