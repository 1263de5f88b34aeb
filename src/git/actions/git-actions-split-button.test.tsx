/*
 * Swaps one set of actions for another while the split button is on screen, as happens when a
 * commit ends, and checks which handler runs. The fixtures `dirty` and `committed` stand for
 * before and after; `rerender` is the moment of change. Their handlers all report to the one `run`
 * mock, so its calls carry over between tests: the first two start from an empty list, and the
 * third clears what the second has left.
 */
import { fireEvent, render, screen } from "@testing-library/react";
import type { ReactNode } from "react";
import { SafeAreaProvider } from "react-native-safe-area-context";
import { expect, test, vi } from "vitest";
import "@/ui/register-themes";
import { ToastProvider } from "@/ui/overlays/toast";
import type { GitAction, GitActionId, GitActions } from "./git-action-model";
import { GitActionsSplitButton } from "./git-actions-split-button";

vi.mock("@/ui/use-compact-form-factor", () => ({ useIsCompactFormFactor: () => false }));

const run = vi.fn<(id: GitActionId) => void>();
/**
 * `rest` is spread last and so wins over the defaults. The handler reports its own id, which is
 * how a test sees which action ran.
 */
const act = (id: GitActionId, rest?: Partial<GitAction>): GitAction => ({
  id,
  label: id,
  pendingLabel: id,
  successLabel: id,
  startsGroup: false,
  disabled: false,
  status: "idle",
  icon: null,
  handler: () => run(id),
  ...rest,
});
const dirty: GitActions = { primary: act("commit"), secondary: [act("push"), act("pr")], withdrawn: [] };
/**
 * Here push is both the primary and a secondary action, and commit is left in `withdrawn` alone,
 * so an open menu can still find its row.
 */
const committed: GitActions = {
  primary: act("push"),
  secondary: [act("push"), act("pr")],
  withdrawn: [act("commit", { disabled: true })],
};

const metrics = { frame: { x: 0, y: 0, width: 1280, height: 800 }, insets: { top: 0, left: 0, right: 0, bottom: 0 } };
const wrapper = ({ children }: { children: ReactNode }) => (
  <SafeAreaProvider initialMetrics={metrics}>
    <ToastProvider>{children}</ToastProvider>
  </SafeAreaProvider>
);

test("an open menu keeps its rows where they are", () => {
  const { rerender } = render(<GitActionsSplitButton gitActions={dirty} menuOnly />, { wrapper });
  fireEvent.click(screen.getByTestId("changes-actions-menu-trigger"));
  rerender(<GitActionsSplitButton gitActions={committed} menuOnly />);
  const rows = screen.getAllByRole("menuitem");
  // The menu opened with commit, push, pr. Had the rows followed the new props, push would now
  // come first and the click would run it.
  expect(rows.map(({ textContent }) => textContent)).toEqual(["commit", "push", "pr"]);
  fireEvent.click(rows[0]!);
  expect(run).not.toHaveBeenCalled();
});

test("a button that becomes another one under the finger does nothing", () => {
  vi.useFakeTimers();
  // `face` is declared further down, which works because it is read when `press` is called.
  // Running the timers lets a press that starts with a delay begin before the next step.
  const press = () => {
    fireEvent.mouseDown(face);
    vi.runOnlyPendingTimers();
  };
  const { rerender } = render(<GitActionsSplitButton gitActions={dirty} />, { wrapper });
  const face = screen.getByTestId("changes-primary-cta");
  press();
  rerender(<GitActionsSplitButton gitActions={committed} />);
  fireEvent.mouseUp(face);
  fireEvent.click(face);
  expect(run).not.toHaveBeenCalled();
  press();
  fireEvent.mouseUp(face);
  fireEvent.click(face);
  expect(run).toHaveBeenCalledExactlyOnceWith("push");
  vi.useRealTimers();
});

test("a press that ends beside the button is over, and the next one counts", () => {
  vi.useFakeTimers();
  run.mockClear();
  const { rerender } = render(<GitActionsSplitButton gitActions={dirty} />, { wrapper });
  const face = screen.getByTestId("changes-primary-cta");
  fireEvent.mouseDown(face);
  vi.runOnlyPendingTimers();
  // The release lands on the body, so the button itself gets no mouse up.
  fireEvent.mouseUp(document.body);
  rerender(<GitActionsSplitButton gitActions={committed} />);
  vi.advanceTimersByTime(1000);
  // Screen readers, and the keys of a menu, press without a pointer.
  face.click();
  expect(run).toHaveBeenCalledExactlyOnceWith("push");
  vi.useRealTimers();
});
