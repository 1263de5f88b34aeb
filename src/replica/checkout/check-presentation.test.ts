/*
 * Checks which presentation a status and its traits lead to, and how presentations add up.
 */
import { expect, test } from "vitest";
import { classifyCheck, countCheckPresentations } from "./check-presentation";

// Traits outrank the status, and "action_required" outranks "manual". Case matters, and a word
// that is also a property of every object gets no special treatment.
test.each([
  ["success", undefined, "success"],
  ["failure", [], "failure"],
  ["failure", ["warning"], "warning"],
  ["success", ["manual"], "manual"],
  ["pending", ["manual", "action_required"], "actionRequired"],
  ["skipped", undefined, "ignored"],
  ["cancelled", undefined, "ignored"],
  ["SUCCESS", undefined, "pending"],
  ["constructor", ["constructor"], "pending"],
])("%s %j is shown as %s", (status, traits, presentation) => {
  expect(classifyCheck({ status, traits })).toBe(presentation);
});

test("what was skipped is not counted", () => {
  const none = { success: 0, failure: 0, warning: 0, actionRequired: 0, manual: 0, pending: 0 };
  // "queued" is no known status, so it counts as pending.
  expect(countCheckPresentations([{ status: "skipped" }, { status: "queued" }])).toEqual({ ...none, pending: 1 });
});
