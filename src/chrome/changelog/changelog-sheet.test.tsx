import { act, fireEvent, render, screen } from "@testing-library/react";
import { SafeAreaProvider } from "react-native-safe-area-context";
import { expect, test, vi } from "vitest";
import "@/i18n/i18n";
import "@/ui/register-themes";
import { ToastProvider } from "@/ui/overlays/toast";
import { openChangelog, useChangelogStore } from "./changelog-store";
import { ChangelogHost } from "./changelog-sheet";

// The DOM of the tests has no width.
vi.mock("@/ui/use-compact-form-factor", () => ({ useIsCompactFormFactor: () => false }));

const none = { top: 0, bottom: 0, left: 0, right: 0 };
const metrics = { insets: none, frame: { x: 0, y: 0, width: 1024, height: 768 } };
const shown = () => screen.queryAllByTestId(/^changelog-release-/).length;

test("notes are drawn a few at a time, and stay when a later look at them fails", async () => {
  const markdown = Array.from({ length: 20 }, (_, index) => `## 1.${index}\n- news\n`).join("");
  const fetch = vi.fn<() => Promise<Response>>().mockRejectedValue(new TypeError("offline"));
  vi.stubGlobal("fetch", fetch);
  render(
    <SafeAreaProvider initialMetrics={metrics}>
      <ToastProvider>
        <ChangelogHost />
      </ToastProvider>
    </SafeAreaProvider>,
  );
  act(openChangelog);
  const retry = await screen.findByTestId("changelog-retry");

  fetch.mockResolvedValueOnce(new Response(markdown));
  fireEvent.click(retry);
  await vi.waitFor(() => expect(shown()).toBe(5));
  fireEvent.click(screen.getByTestId("changelog-show-more"));
  expect(shown()).toBe(15);

  act(() => useChangelogStore.getState().close());
  act(openChangelog);
  await vi.waitFor(() => expect(shown()).toBe(5));
  expect(fetch).toHaveBeenCalledTimes(3);
  expect(screen.queryByTestId("changelog-error")).toBeNull();
  vi.unstubAllGlobals();
});
