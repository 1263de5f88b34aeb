/*
 * Takes the sheet through a failed load, a retry, a longer list and a second opening, with `fetch`
 * replaced so that it fails unless told otherwise.
 */
import { act, fireEvent, render, screen } from "@testing-library/react";
import { expect, test, vi } from "vitest";
import { FakeApp } from "../../../tests/fakes/app";
import { openChangelog, useChangelogStore } from "./changelog-store";
import { ChangelogHost } from "./changelog-sheet";

// The DOM of the tests has no width.
vi.mock("@/ui/use-compact-form-factor", () => ({ useIsCompactFormFactor: () => false }));

const shown = () => screen.queryAllByTestId(/^changelog-release-/).length;

test("notes are drawn a few at a time, and stay when a later look at them fails", async () => {
  const markdown = Array.from({ length: 20 }, (_, index) => `## 1.${index}\n- news\n`).join("");
  const fetch = vi.fn<() => Promise<Response>>().mockRejectedValue(new TypeError("offline"));
  vi.stubGlobal("fetch", fetch);
  render(
    <FakeApp>
      <ChangelogHost />
    </FakeApp>,
  );
  act(openChangelog);
  const retry = await screen.findByTestId("changelog-retry");

  // Holds for one call only: the fetch of the second opening is rejected again.
  fetch.mockResolvedValueOnce(new Response(markdown));
  fireEvent.click(retry);
  await vi.waitFor(() => expect(shown()).toBe(5));
  fireEvent.click(screen.getByTestId("changelog-show-more"));
  expect(shown()).toBe(15);

  act(() => useChangelogStore.getState().close());
  act(openChangelog);
  // The count starts over with each opening, from 15 back to 5.
  await vi.waitFor(() => expect(shown()).toBe(5));
  // The three are the first opening, the retry and the second opening, whose failure must leave
  // the notes in place.
  expect(fetch).toHaveBeenCalledTimes(3);
  expect(screen.queryByTestId("changelog-error")).toBeNull();
  vi.unstubAllGlobals();
});
