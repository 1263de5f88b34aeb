/*
 * Checks the row rules as pure functions: which rows show their detail as commands progress and
 * are toggled, how a log and an error are prepared, and how durations are written.
 */
import { expect, test } from "vitest";
import {
  buildCommandRowState,
  formatSetupDuration,
  nothingToggled,
  resolveAutoExpandIndex,
  toggleCommand,
  type WorkspaceSetupCommand,
} from "./command-rows";

const command = (index: number, status: WorkspaceSetupCommand["status"], log = ""): WorkspaceSetupCommand => ({
  index,
  command: "make",
  cwd: "/",
  log,
  status,
  exitCode: null,
});

/**
 * Works out the auto-expanded index from the whole list, as the panel does, so one set of toggles
 * can be tried against successive states of a setup.
 */
const showDetail = (commands: WorkspaceSetupCommand[], toggled = nothingToggled) =>
  commands.map(
    (each) =>
      buildCommandRowState({
        command: each,
        error: null,
        isAutoExpanded: each.index === resolveAutoExpandIndex(commands),
        toggled,
      }).showDetail,
  );

test("the running command is open, unless the person has closed it", () => {
  const first = [command(1, "running")];
  const second = [command(1, "completed"), command(2, "running")];
  const closed = toggleCommand(nothingToggled, 1, true);
  expect([showDetail(first), showDetail(first, closed), showDetail(second), showDetail(second, closed)]).toEqual([
    [true],
    [false],
    [false, true],
    [false, true],
  ]);
  // Row 1 no longer opens by itself in the second list, so this toggle moves it from closed to
  // opened, while row 2 is open because it runs.
  expect(showDetail(second, toggleCommand(closed, 1, false))).toEqual([true, true]);
});

test.each([
  [command(1, "running"), { isExpandable: false, log: null, error: null }],
  [command(1, "running", "1%\r50%\n\rdone\r"), { isExpandable: true, log: "50%\n" }],
  [command(1, "running", "one\r\n1%\r2%\r\n"), { log: "one\n2%\n" }],
  [command(1, "failed"), { isExpandable: true, error: "Exit 1" }],
  [command(1, "completed"), { isExpandable: true, error: null }],
])("%o", (each, state) => {
  // Each case gets the same error, so a null in the expected state shows that only a failed
  // command takes it over.
  const input = { command: each, error: "Exit 1", isAutoExpanded: true, toggled: nothingToggled };
  expect(buildCommandRowState(input)).toMatchObject(state);
});

test.each([
  [999, "999ms"],
  [59_999, "59s"],
  [3_600_000, "60m 0s"],
])("%i ms is %s", (duration, text) => {
  expect(formatSetupDuration(duration)).toBe(text);
});
