/*
 * Walks the request driver through one long sequence of offers and answers, then checks what is
 * read from the page and how a message is written for it. The steps of the first test share one
 * driver, so their order matters.
 */
import { expect, test } from "vitest";
import { parseMermaidRuntimeMessage, serializeMermaidRuntimeRenderMessage } from "./mermaid-messages";
import { MermaidRuntimeRequestDriver } from "./mermaid-request-driver";

const request = (revision: number, source = `${revision}`) => ({ revision, source, colorScheme: "dark" as const });

test("until something is drawn every finished line gets its try, one at a time; then only the newest counts", () => {
  const driver = new MermaidRuntimeRequestDriver();
  // Revision 2 ends a line and keeps its place; 1 and 3 do not, so the next offer replaces each.
  // The queue becomes 2, 4.
  const offered = [request(1, "a"), request(2, "a\nb\n"), request(3, "a\nb\nc"), request(4, "a\nb\ncd")];
  for (const each of offered) expect(driver.update(each)).toBeNull();

  expect(driver.ready()?.revision).toBe(2);
  expect(driver.update(request(2))).toBeNull();
  // Revision 1 is not in flight, so its answer is ignored.
  expect(driver.settled(1, true)).toBeNull();
  expect(driver.settled(2, false)?.revision).toBe(4);

  // Both end a line and queue up, but the success of 4 keeps just the last, 6.
  for (const revision of [5, 6]) expect(driver.update(request(revision, "a\nb\ncde\n"))).toBeNull();
  expect(driver.settled(4, true)?.revision).toBe(6);
  // After a first drawing each offer replaces the queue, so 7 is dropped.
  for (const revision of [7, 8]) driver.update(request(revision, "a\nb\ncde\n"));
  expect(driver.settled(6, false)?.revision).toBe(8);
  expect(driver.settled(8, true)).toBeNull();
  expect(driver.update(request(9))?.revision).toBe(9);
});

const rendered = { type: "rendered", revision: 1, source: "a", colorScheme: "dark", height: 1.5, width: 2 };

// Unknown keys are stripped; a wrong type, colour or fractional revision makes the whole message
// null.
test.each([
  [{ type: "bridgeReady", more: 1 }, { type: "bridgeReady" }],
  [rendered, rendered],
  [{ ...rendered, height: null }, null],
  [{ ...rendered, colorScheme: "blue" }, null],
  [{ type: "renderError", revision: 1.5 }, null],
  [{ type: "render" }, null],
  ["bridgeReady", null],
])("of the page's messages, %j is read as %j", (value, message) => {
  expect(parseMermaidRuntimeMessage(value)).toEqual(message);
});

test("a message cannot close the script that it stands in", () => {
  const message = { ...request(1, "</SCRIPT><b>$&</b>"), type: "render" as const, interactive: false };
  const text = serializeMermaidRuntimeRenderMessage(message);
  expect(text).not.toMatch(/<\/script/i);
  // `<\/` is a valid JSON escape for the slash, so parsing restores the text exactly.
  expect(JSON.parse(text)).toEqual(message);
});
