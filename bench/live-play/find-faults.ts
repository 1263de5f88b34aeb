import { setTimeout as wait } from "node:timers/promises";
import { dequal } from "dequal";
import { z } from "zod";
import { stoppedMarks } from "../../daemon/world/acp-agents/describe-prompt.ts";
import type { DaemonClient } from "../../src/client/daemon-client.ts";
import { PlayedTimeline } from "../../tests/fakes/played-timeline.ts";
import { findDifference } from "../../tests/fakes/shown-conversation.ts";
import type { MessageFate, WatchedPage } from "./watched-page.ts";

/** How long the app may take until it shows what the daemon holds: longer than the longest pause between two tries. */
export const patienceMs = 45_000;

export async function readHost(client: DaemonClient, agentId: string): Promise<PlayedTimeline> {
  const { epoch, entries } = await client.fetchAgentTimeline(agentId, { projection: "canonical" });
  const host = new PlayedTimeline();
  host.epoch = epoch;
  host.rows = entries.map(({ seqEnd: seq, item, turnId }) => ({ seq, item, ...(turnId && { turnId }) }));
  return host;
}

/** Each message stands at its agent once, except for those that are called failed: they must not be there. */
export function findMessageFaults(
  messages: Iterable<readonly [id: string, fate: MessageFate]>,
  hosts: readonly PlayedTimeline[],
): string[] {
  const counts = new Map<string, number>();
  for (const { item } of hosts.flatMap(({ rows }) => rows)) {
    const id = item.type === "user_message" && item.clientMessageId;
    if (id) counts.set(id, (counts.get(id) ?? 0) + 1);
  }
  return [...messages].flatMap(([id, fate]) => {
    const count = counts.get(id) ?? 0;
    return count === (fate === "rejected" ? 0 : 1) ? [] : `The message ${id} is ${fate}, and there ${count} times`;
  });
}

/** Of a long one the beginning is enough. */
export const nameMessage = (text: string): string => text.slice(0, 100).replace(/ long.*/, "");

const nameStopped = (name: string) => `(${name} was stopped)`;

/**
 * What stands in the conversation as said is what the agent has heard, once each and in order, and both say the same of
 * what was stopped.
 */
export function findHeardFaults({ rows }: PlayedTimeline, log: string): string[] {
  const said: string[] = [];
  for (const { item } of rows) {
    if (item.type === "user_message") said.push(nameMessage(item.text));
    const stopped = item.type === "notification" && /^Stopped before .* (?:this|last (\d+)) message/.exec(item.message);
    if (stopped) said.push(...said.splice(-Number(stopped[1] ?? 1)).map(nameStopped));
  }
  const heard = readHeard(log, said);
  return dequal(said, heard) ? [] : [`said:  ${JSON.stringify(said)}\nheard: ${JSON.stringify(heard)}, from:\n${log}`];
}

const HeardSchema = z.union([z.literal("start"), z.array(z.string())]);

/**
 * What the listening agent has written down. A daemon that is killed just as it hands something over can't know whether
 * that has arrived. It is told again then, rather than lost; or told as stopped, if it was stopped since.
 */
function readHeard(log: string, said: readonly string[]): string[] {
  const heard: string[] = [];
  let last: readonly string[] = [];
  let isNew = false;
  for (const line of log.trimEnd().split("\n")) {
    const entry = HeardSchema.parse(JSON.parse(line));
    if (entry === "start") {
      isNew = true;
      continue;
    }
    const texts = orderAsSaid(readPrompts(entry), said);
    const isAgain = (text: string, place: number) => [text, nameStopped(text)].includes(texts[place] ?? "");
    const again = last.findIndex((_, index) => last.slice(index).every(isAgain));
    if (isNew && again >= 0) heard.length -= last.length - again;
    heard.push(...texts);
    last = texts;
    isNew = false;
  }
  return heard;
}

const isCommand = (text: string) => text.startsWith("/");

/** Of what comes at one go, an agent gets the commands first. */
function orderAsSaid(texts: readonly string[], said: readonly string[]): readonly string[] {
  const ordered = texts.toSorted((one, other) => said.indexOf(one) - said.indexOf(other));
  const arranged = [...ordered.filter(isCommand), ...ordered.filter((text) => !isCommand(text))];
  return dequal(arranged, texts) ? ordered : texts;
}

/** What comes at one go is one text. */
function readPrompts(texts: readonly string[]): string[] {
  const { start, end } = stoppedMarks;
  const parts = texts.flatMap((text) => text.split("\n\n"));
  return parts.flatMap((text, index) => {
    if (text === start || text === end) return [];
    return parts[index - 1] === start ? nameStopped(text) : text;
  });
}

/** Each text that was typed stands at an agent once, or is still on the device: in a field, or waiting. */
export function findTextFaults(texts: readonly string[], hosts: readonly PlayedTimeline[], unsent: string): string[] {
  const prompts = hosts.flatMap(({ rows }) =>
    rows.flatMap(({ item }) => (item.type === "user_message" ? item.text : [])),
  );
  const lines = prompts.flatMap((text) => text.split("\n"));
  return texts.flatMap((text) => {
    const count = lines.filter((line) => line === text).length;
    const kept = unsent.split(text).filter((rest, index) => index > 0 && !/^\d/.test(rest)).length;
    const told = JSON.stringify(prompts.filter((prompt) => prompt.split("\n").includes(text)));
    return count + kept === 1
      ? []
      : [`"${text}" is with the agents ${count} times, in ${told}, and ${kept} times on the device`];
  });
}

/**
 * Waits until the page shows what the daemon holds of the agent that is open, and the same as a page that has been
 * through nothing. Gives the difference when that never comes.
 */
export async function findPageFault(
  page: WatchedPage,
  freshPage: WatchedPage,
  agentId: string,
  host: PlayedTimeline,
): Promise<string | undefined> {
  const look = async () => {
    const fault = findDifference(await page.read(agentId), host);
    if (fault) return fault;
    const [worn, fresh] = [await page.readScreen(), await freshPage.readScreen()];
    if (worn !== fresh) return `on screen: ${worn}\n\n------- on a fresh page: ${fresh}`;
    return findDifference(await page.read(agentId), host); // Now with all that was said earlier.
  };
  const lookUntilSame = async () => {
    // On a busy machine the windows may take as long to grow, and so may a look: diagrams are drawn only after that.
    const deadline = Date.now() + patienceMs;
    for (;;) {
      const isLast = Date.now() > deadline;
      const fault = await look();
      if (!fault || isLast) return fault;
      await wait(200);
    }
  };
  return page.whileTall(() => freshPage.whileTall(lookUntilSame));
}
