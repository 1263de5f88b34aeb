import { expect, test } from "vitest";
import { ScheduleTargetSchema, ScheduleCreateTargetSchema } from "./schedule-records.ts";
import { SessionInboundMessageSchema } from "./session-messages.ts";

const self = { type: "self", agentId: "0B0E7A4C-5c1e-0000-0000-0f4a6f6f8a11" };
const create = { type: "schedule/create", requestId: "r", prompt: "p", target: self };
const every = (everyMs: number) => ({ ...create, cadence: { type: "every", everyMs } });
const cron = (expression: string, timezone?: string) => ({
  ...create,
  cadence: { type: "cron", expression, ...(timezone !== undefined && { timezone }) },
});
const update = (fields: object) => ({ type: "schedule/update", requestId: "r", scheduleId: "s", ...fields });

test.each([
  ["an interval", every(1), true],
  ["no interval", every(0), false],
  ["half an interval", every(0.5), false],
  ["a blank expression", cron(" "), false],
  ["a blank time zone", cron("* * * * *", " "), false],
  ["an agent's id of another form", { ...every(1), target: { type: "agent", agentId: "a" } }, false],
  ["no limit", update({ maxRuns: null }), true],
  ["a limit of no runs", update({ maxRuns: 0 }), false],
])("a schedule with %s: valid %s", (_, message, valid) => {
  expect(SessionInboundMessageSchema.safeParse(message).success).toBe(valid);
});

test("texts are sent trimmed", () => {
  expect(SessionInboundMessageSchema.parse(cron(" * * * * * ", " UTC "))).toEqual(cron("* * * * *", "UTC"));
});

test("an agent may schedule itself, but no stored schedule says so", () => {
  expect(ScheduleCreateTargetSchema.safeParse(self).success).toBe(true);
  expect(ScheduleTargetSchema.safeParse(self).success).toBe(false);
});
