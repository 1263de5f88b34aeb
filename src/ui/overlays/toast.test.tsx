/*
 * Runs the toast API through the real provider and reads what the page then shows. `setup` draws
 * the provider with a component that hands out the API; the function it returns performs one step
 * and answers with the message's text. Tests about time switch to fake timers before they show a
 * toast, and move the clock inside such steps.
 */
import { act, render, screen } from "@testing-library/react";
import { SafeAreaProvider } from "react-native-safe-area-context";
import { expect, test, vi } from "vitest";
import "@/i18n/i18n";
import "../register-themes";
import { ToastProvider, useToast } from "./toast";
import type { ToastApi } from "./toast-host";

/**
 * Given up front because SafeAreaProvider draws its children only once it knows the insets, and
 * nothing measures them here.
 */
const metrics = { frame: { x: 0, y: 0, width: 1280, height: 800 }, insets: { top: 0, left: 0, right: 0, bottom: 0 } };

function setup(): (use: (toast: ToastApi) => void) => string | undefined {
  let api: ToastApi | undefined;
  function Caller() {
    api = useToast();
    return null;
  }
  render(
    <SafeAreaProvider initialMetrics={metrics}>
      <ToastProvider>
        <Caller />
      </ToastProvider>
    </SafeAreaProvider>,
  );
  // The text is read after `act`, when React has drawn the step's outcome. Undefined means that no
  // toast is there.
  return (use) => {
    act(() => api && use(api));
    return screen.queryByTestId("app-toast-message")?.textContent;
  };
}

// The steps build on one another: the empty message is tried while "Saved" shows, to prove that it
// neither replaces nor closes it.
test("one toast at a time, and nothing to say changes nothing", () => {
  const afterwards = setup();
  expect(afterwards((toast) => toast.show("  "))).toBeUndefined();
  expect(afterwards((toast) => toast.show("Saved"))).toBe("Saved");
  expect(afterwards((toast) => toast.show(""))).toBe("Saved");
  expect(afterwards((toast) => toast.copied("~/ruvak"))).toBe("Copied ~/ruvak");
  expect(afterwards((toast) => toast.copied())).toBe("Copied");
  expect(afterwards((toast) => toast.error("Failed"))).toBe("Failed");
});

test("an error stays longer than a notice, and one of several sentences until it is read", () => {
  vi.useFakeTimers();
  const afterwards = setup();
  // Moves the clock as well as looking, so calls add up: 2199 and then 1 make 2200 ms, the moment
  // at which a notice goes. For a short error it is 3200, for one of 100 characters 6000.
  const isThereAfter = (ms: number) => afterwards(() => vi.advanceTimersByTime(ms)) !== undefined;
  afterwards((toast) => toast.show("Saved"));
  expect([isThereAfter(2199), isThereAfter(1)]).toEqual([true, false]);
  afterwards((toast) => toast.error("Failed"));
  expect([isThereAfter(3199), isThereAfter(1)]).toEqual([true, false]);
  afterwards((toast) => toast.error("a".repeat(100)));
  expect([isThereAfter(5999), isThereAfter(1)]).toEqual([true, false]);
  vi.useRealTimers();
});

test("the end of one notice doesn't take the next one along", () => {
  vi.useFakeTimers();
  const afterwards = setup();
  afterwards((toast) => toast.show("Saved"));
  // Both happen in one `act`, so React has not yet drawn the error when the 2200 ms of "Saved" run
  // out. The dismissal that this sets off must not close the newer toast.
  const atTheLastMoment = afterwards((toast) => {
    toast.error("Failed");
    vi.advanceTimersByTime(2200);
  });
  expect(atTheLastMoment).toBe("Failed");
  vi.useRealTimers();
});

test("of a long error a few lines show until it is closed, and the rest on request", () => {
  vi.useFakeTimers();
  const afterwards = setup();
  const lines = Array.from({ length: 60 }, (_, index) => `line ${index}.`);
  afterwards((toast) => toast.error(lines.join("\n")));
  // `textContent` joins the last visible line and the button's label without a space. After a
  // minute the toast is still there.
  expect(afterwards(() => vi.advanceTimersByTime(60_000))).toMatch(/line 3\.Details/);
  expect(afterwards(() => screen.getByText("Details").click())).toContain("line 59.");
  // A single line of 5000 characters has to be cut as well, so counting line breaks would not be
  // enough. The limit includes the buttons' labels.
  expect(afterwards((toast) => toast.error("word ".repeat(1000)))?.length).toBeLessThan(400);
  expect(afterwards(() => screen.getByText("Close").click())).toBeUndefined();
  vi.useRealTimers();
});

test("where the phone has no toasts of its own, the app shows it", () => {
  const afterwards = setup();
  expect(afterwards((toast) => toast.show("Press back again to leave", { nativeAndroid: true }))).toBe(
    "Press back again to leave",
  );
});
