/*
 * Checks how several checks become one state with its progress, and what is told when there are
 * none.
 */
import { expect, test } from "vitest";
import { selectCheckSummary } from "./check-summary";

// Skipped and cancelled checks are completed. A failure reports 3/3 though one is pending; the
// unknown words in the last row stay pending, hence 1/4.
test.each([
  ["success skipped cancelled", "passed 3/3"],
  ["success pending failure", "failed 3/3"],
  ["success pending constructor SUCCESS", "running 1/4"],
])("checks %s are %s", (statuses, expected) => {
  const checks = statuses.split(" ").map((status) => ({ status }));
  const { state, completed, total } = selectCheckSummary({ checks, checksStatus: "none" })!;
  expect(`${state} ${completed}/${total}`).toBe(expected);
});

test("without single checks the overall status counts", () => {
  expect(selectCheckSummary({ checks: [], checksStatus: "pending" })?.state).toBe("running");
  expect(selectCheckSummary({ checks: [], checksStatus: "none" })).toBeNull();
  expect(selectCheckSummary(null)).toBeNull();
});
