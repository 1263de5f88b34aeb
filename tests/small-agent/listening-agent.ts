import { appendFileSync } from "node:fs";
import { Readable, Writable } from "node:stream";
import { setTimeout as wait } from "node:timers/promises";
import { agent, ndJsonStream, type PromptResponse } from "@agentclientprotocol/sdk";

// A slow agent that writes down what it hears. Its arguments are the file for that, and in milliseconds how long it takes
// to start, to stop, and for each step of its work. The last one says when it hears what comes while it is at work: "step"
// at its next step, "turn" when it is done, "now" at once, for which it drops what it was at.

const [log = "", ...habits] = process.argv.slice(2);
const [start = 0, stop = 0, pace = 0] = habits.map(Number);
const hears = habits[3] ?? "step";
const steps = 6;

interface Prompt {
  texts: string[];
  answer: (response: PromptResponse) => void;
}

/** What has come and was not taken up yet. */
const waiting: Prompt[] = [];
let isAtWork = false;
/** Whether it was told to stop what it is at. */
const stopping = { isDue: false };
let count = 0;

/** A line for what it hears at one go. */
function hear(...prompts: Prompt[]): void {
  if (prompts.length > 0) appendFileSync(log, `${JSON.stringify(prompts.flatMap(({ texts }) => texts))}\n`);
}

async function work(first: Prompt, say: (text: string, messageId?: string) => Promise<void>): Promise<void> {
  isAtWork = true;
  stopping.isDue = false;
  hear(first);
  for (let prompt: Prompt | undefined = first; prompt; prompt = waiting.shift()) {
    const taken = [prompt];
    const unheard = prompt === first ? [] : [prompt];
    for (let step = 0; step < steps && !stopping.isDue; step += 1) {
      if (hears === "now" && step > 0 && waiting.length > 0) break;
      const more = hears === "step" ? waiting.splice(0) : [];
      taken.push(...more);
      unheard.push(...more);
      // As with a model, a moment passes between what it reads and what it says.
      if (more.length > 0) await wait(20);
      if (stopping.isDue) break;
      // One that hears things in turn says all in one breath, without any ids.
      await say(`${step} `, hears === "step" ? `${(count += 1)}` : undefined);
      // Only now, and not if that has failed: a daemon that had ended before could not know of it.
      if (unheard.length > 0) await wait(1);
      hear(...unheard.splice(0));
      await wait(pace);
    }
    if (stopping.isDue) {
      await wait(stop);
      taken.push(...waiting.splice(0));
    }
    const isCut = stopping.isDue || (hears === "now" && waiting.length > 0);
    stopping.isDue = false;
    isAtWork = waiting.length > 0;
    for (const { answer } of taken) answer({ stopReason: isCut ? "cancelled" : "end_turn" });
    if (isAtWork) await wait(0); // The answers go before what it says next.
    else return;
  }
}

appendFileSync(log, `"start"\n`);
process.stdin.once("close", () => process.exit());
await wait(start);
agent({ name: "listening" })
  .onRequest("initialize", () => ({
    protocolVersion: 1,
    agentCapabilities: { sessionCapabilities: { resume: {}, list: {} } },
  }))
  .onRequest("session/list", () => ({ sessions: [] }))
  .onRequest("session/new", () => ({ sessionId: "only" }))
  .onRequest("session/resume", () => ({}))
  .onNotification("session/cancel", () => void (stopping.isDue = isAtWork))
  .onRequest("session/prompt", ({ params: { sessionId, prompt }, client }) => {
    const texts = prompt.map((block) => (block.type === "text" ? block.text : block.type));
    const say = (words: string, messageId?: string) => {
      const content = { type: "text" as const, text: words };
      const update = { sessionUpdate: "agent_message_chunk" as const, content, ...(messageId && { messageId }) };
      return client.notify("session/update", { sessionId, update });
    };
    return new Promise((answer) => {
      if (isAtWork) waiting.push({ texts, answer });
      else void work({ texts, answer }, say);
    });
  })
  .connect(ndJsonStream(Writable.toWeb(process.stdout), Readable.toWeb(process.stdin) as ReadableStream<Uint8Array>));
