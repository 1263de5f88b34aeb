/*
 * Checks an image in a message from its request to the drawn picture, with a fake host that serves
 * file reads and a fake page image that reports its size or an error. Time is faked, so the waits
 * between tries can be checked to the millisecond. What was read outlives the component, and
 * nothing here empties it between tests, so a new test should use a source that no other test has
 * loaded.
 */
import { act, render, screen } from "@testing-library/react";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import "@/i18n/i18n";
import "@/ui/register-themes";
import { Listeners } from "@/base/listeners";
import type { DaemonConnectionState } from "@/client/connection/connection-state";
import type { DaemonClient } from "@/client/daemon-client";
import { DaemonConnectionError } from "@/client/errors";
import { AssistantMarkdownImage } from "./assistant-markdown-image";

vi.mock("@/device/get-attachment-files", async () => {
  const { createMemoryAttachmentFiles } = await import("../../../../tests/fakes/attachment-files.ts");
  const files = createMemoryAttachmentFiles();
  return { getAttachmentFiles: () => files };
});

const readFile = vi.fn<DaemonClient["readFile"]>();
const line = new Listeners<DaemonConnectionState>();
const subscribeConnectionStatus: DaemonClient["subscribeConnectionStatus"] = (listener) => line.add(listener);
/**
 * Only these three members exist, so code that calls another client method fails here. The flag
 * stays true even when the line reports another status.
 */
const host = { readFile, subscribeConnectionStatus, isConnected: true } as unknown as DaemonClient;

/** What the page's own images do: they load, or they don't, as soon as they have an address. */
class PageImage {
  static loads = true;
  naturalWidth = 640;
  naturalHeight = 160;
  onload?: (event: unknown) => void;
  onerror?: (event: unknown) => void;
  set src(_address: string) {
    // Answers in a microtask, so handlers that are set right after the address are still called.
    queueMicrotask(() => (PageImage.loads ? this.onload?.({ target: this }) : this.onerror?.({})));
  }
}

beforeEach(() => {
  vi.useFakeTimers();
  vi.stubGlobal("Image", PageImage);
  PageImage.loads = true;
  readFile.mockReset();
  readFile.mockImplementation(async (_cwd, path) => ({
    path,
    kind: "image",
    size: 1,
    modifiedAt: "",
    bytes: new Uint8Array([1]),
    mime: "image/png",
  }));
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

/**
 * Moves the fake clock inside act, so that promises and the state updates they cause are done
 * before the next check. A wait of 0 is enough for a read that succeeds at once.
 */
const wait = async (ms: number) => act(async () => vi.advanceTimersByTimeAsync(ms));

function Shown({
  source,
  client = host,
  place = source,
}: {
  source: string;
  client?: DaemonClient | null;
  place?: string;
}) {
  return (
    <AssistantMarkdownImage
      source={source}
      alt="A drawing"
      hasLeadingContent={false}
      occurrenceKey={place}
      client={client}
      workspaceRoot="/w"
      serverId="s"
    />
  );
}

const surface = () => screen.queryByRole("button", { name: "Open image attachment" });

test("an image of the host's is read once, and is there at once when it is drawn again", async () => {
  const { unmount } = render(<Shown source="a.png" />);
  expect(surface()).toBeNull();
  await wait(0);
  // The fake host's single byte, 1, is "AQ==" in base64.
  expect(screen.getByRole("img", { name: "A drawing" }).innerHTML).toContain("data:image/png;base64,AQ==");
  await wait(1);
  unmount();
  render(<Shown source="a.png" />);
  // There is no wait after the second render: the button must be enabled in that very render, with
  // the ratio 640 / 160 = 4 known from the first load.
  expect(surface()?.getAttribute("aria-disabled")).toBeNull();
  expect(surface()?.style.aspectRatio).toBe("4 / 1");
  expect(readFile.mock.calls.map(([cwd, path]) => [cwd, path])).toEqual([["/w", "a.png"]]);
});

const found = {
  path: "b",
  kind: "image",
  size: 1,
  modifiedAt: "",
  bytes: new Uint8Array(),
  mime: "image/png",
} as const;

test("what cannot be read is tried four times, and anew with another client", async () => {
  readFile.mockRejectedValue(new Error("Gone"));
  const { rerender } = render(<Shown source="b.png" />);
  // The failure shows at 1700 ms and not a millisecond sooner; until then the tries go on without
  // a message.
  await wait(1699);
  expect(screen.queryByText("Gone")).toBeNull();
  await wait(1);
  expect(screen.getByText("Gone")).toBeTruthy();
  expect(readFile).toHaveBeenCalledTimes(4);
  // Without a client the message is a general one, and getting the client back starts the tries
  // afresh, which is why the new answer is seen.
  rerender(<Shown source="b.png" client={null} />);
  await wait(1700);
  expect(screen.getByText("Image preview unavailable.")).toBeTruthy();
  readFile.mockResolvedValue(found);
  rerender(<Shown source="b.png" />);
  await wait(0);
  expect(surface()).toBeTruthy();
});

test("what could not be read while the line was cut is there once it stands again", async () => {
  readFile.mockRejectedValue(new DaemonConnectionError("Transport not connected"));
  render(<Shown source="cut.png" />);
  await wait(1700);
  expect(screen.getByText("Image preview unavailable.")).toBeTruthy();
  readFile.mockResolvedValue(found);
  // A line that is only connecting must not bring the image back; the read that succeeds comes
  // after "connected".
  act(() => line.call({ status: "connecting", attempt: 1 }));
  await wait(0);
  expect(surface()).toBeNull();
  act(() => line.call({ status: "connected" }));
  await wait(0);
  expect(surface()).toBeTruthy();
});

test("an image that is gone stops trying", async () => {
  readFile.mockRejectedValue(new Error("Gone"));
  const { unmount } = render(<Shown source="c.png" />);
  await wait(50);
  unmount();
  // Far longer than the 1700 ms that all tries take, so a retry left running would show up as a
  // second read.
  await wait(5000);
  expect(readFile).toHaveBeenCalledOnce();
});

test.each([
  ["https://a.test/b.png", "Image unavailable"],
  [" ", "Unable to load image preview."],
])("%j, which cannot be shown, says %j", async (source, message) => {
  // The remote address fails when the page loads it.
  PageImage.loads = false;
  render(<Shown source={source} />);
  await wait(0);
  expect(screen.getByText(message)).toBeTruthy();
});
