/*
 * Follows a prompt from its local copy to the daemon's echo: whether the two are one message,
 * which fields the merged one shows, and where it stands in tail or head. The local side is built
 * with a client id and no message id, the daemon's side with a message id and a cursor. Their
 * times differ, so a merged message shows which side it was taken from.
 */
import { expect, test } from "vitest";
import type { StreamItem, UserMessageItem } from "./stream-item.ts";
import {
  appendSubmittedUserMessage,
  handoffCreatedAgentUserMessageToStream,
  removeSubmittedUserMessage,
} from "./submitted-prompts.ts";
import { createUserMessage } from "./user-message.ts";
import { matchesUserMessage, upsertUserMessageAcrossStream } from "./user-message-matching.ts";

const timestamp = new Date(0);
const timelineCursor = { epoch: "e", seq: 1 };
const prompt = (clientMessageId: string, text = clientMessageId) =>
  createUserMessage({ clientMessageId, text, timestamp });
const echo = (messageId: string, text: string, clientMessageId?: string) =>
  createUserMessage({ messageId, text, clientMessageId, timelineCursor, timestamp: new Date(1) });
const answer: StreamItem = { kind: "assistant_message", id: "a", text: "Hi", timestamp };

test.each<[string, UserMessageItem, UserMessageItem, boolean]>([
  ["the client's own id", prompt("c", "a"), echo("m", "b", "c"), true],
  ["another client's id, though the daemon's agree", echo("m", "a", "c"), echo("m", "a", "d"), false],
  ["the daemon's id", echo("m", "a"), echo("m", "b"), true],
  ["an older daemon's echo under the client's id", prompt("c", "a"), echo("c", "b"), true],
  ["an older daemon's echo of the text", prompt("c", "a"), echo("m", "a"), true],
  ["a message of another text", prompt("c", "a"), echo("m", "b"), false],
  ["the text of a prompt that was echoed before", echo("m", "a", "c"), echo("n", "a"), false],
])("%s", (_, held, incoming, matches) => {
  // Ids decide before text: two different client ids settle it even where the message ids agree.
  // In the last row "m" and "n" settle it, so the equal text is not looked at.
  expect(matchesUserMessage(held, incoming)).toBe(matches);
});

test("a new agent's first prompt overwrites its echo, which keeps its place and the daemon's id", () => {
  const sent = {
    ...prompt("c", "as sent"),
    attachments: [{ type: "text", mimeType: "text/plain", text: "" } as const],
  };
  const { tail, location } = handoffCreatedAgentUserMessageToStream({
    tail: [echo("c", "as heard"), answer],
    head: [],
    message: sent,
  });
  // The echo has no client id and the prompt no message id, so only the reversed check of the
  // "handoff" policy can pair them. Text, time and attachments come from the prompt; message id
  // and cursor, which it lacks, from the echo.
  expect(tail).toEqual([{ ...sent, messageId: "c", timelineCursor }, answer]);
  expect(location).toMatchObject({ lane: "tail", index: 0, matched: true });
});

test("a prompt goes below what streams, is sent once, and can be taken back until the daemon has it", () => {
  const sent = appendSubmittedUserMessage({ tail: [], head: [answer], message: prompt("c") });
  expect(sent.head.map(({ id }) => id)).toEqual(["a", "c"]);
  expect(() => appendSubmittedUserMessage({ ...sent, message: prompt("c") })).toThrow("already exists: c");
  expect(removeSubmittedUserMessage({ ...sent, clientMessageId: "c" }).head).toEqual([answer]);
  const arrived = { tail: [echo("m", "c", "c")], head: [] };
  // With message id "m" the prompt stays, and the same array comes back.
  expect(removeSubmittedUserMessage({ ...arrived, clientMessageId: "c" }).tail).toBe(arrived.tail);
});

test.each([
  ["none", ["a"], []],
  ["head", ["a"], ["c"]],
  ["tail", ["a", "c"], []],
  ["prepend-tail", ["c", "a"], []],
] as const)("an unmatched message, insert %s", (insert, tailIds, headIds) => {
  const tail = [answer];
  const message = prompt("c");
  const result = upsertUserMessageAcrossStream({ tail, head: [], message, insert, presentation: "existing" });
  expect([result.tail.map(({ id }) => id), result.head.map(({ id }) => id)]).toEqual([tailIds, headIds]);
  // For "none" and "head" the tail must be the very array passed in, so identity tells whether it
  // changed.
  expect(result.changedTail).toBe(result.tail !== tail);
  expect(result.location === null).toBe(insert === "none");
});
