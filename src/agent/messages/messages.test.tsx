/*
 * Renders a user's prompt, the footer of a turn, the running time and the task list card, and
 * checks what a person reads and can press. The prompt tests share the session "s", whose client
 * has a mocked `rewindAgent`, and a mocked clipboard writer; the calls of both are forgotten
 * before each test. The clock is faked, so time moves when a test calls `pass`, and also while
 * `vi.waitFor` polls, which pushes faked timers on.
 */
import { QueryClient } from "@tanstack/react-query";
import { act, fireEvent, render, screen, within } from "@testing-library/react";
import type { ComponentProps } from "react";
import { beforeEach, expect, test, vi } from "vitest";
import type { DaemonClient } from "@/client/daemon-client";
import type { AttachmentMetadata } from "@/session/attachment-metadata";
import { sessionStore } from "@/session/session-store";
import { FakeApp } from "../../../tests/fakes/app";
import { AssistantTurnFooter, LiveElapsed } from "./assistant-turn-footer";
import { TodoListCard } from "./timeline-notices";
import { UserMessage } from "./user-message";

/**
 * `vi.mock` is lifted above the imports, so the function its factory hands out has to be hoisted
 * as well; a plain constant would not exist yet.
 */
const copied = vi.hoisted(() => vi.fn<(text: string, environment: unknown) => Promise<void>>(async () => undefined));
vi.mock("@/rich-text/markdown/rich-clipboard", () => ({
  getDefaultMarkdownClipboardEnvironment: vi.fn<() => void>(),
  writeMarkdownToRichClipboard: copied,
}));

const noRewind = { supportsRewindConversation: false, supportsRewindFiles: false, supportsRewindBoth: false };
/**
 * A test names only the flags it turns on; the other rewind flags are false. The cast covers the
 * capabilities that have nothing to do with rewinding.
 */
const capabilities = (flags: Partial<typeof noRewind>) =>
  ({ ...noRewind, ...flags }) as unknown as ComponentProps<typeof UserMessage>["capabilities"];
/**
 * Timers set React state, and `act` has that drawn before the next line reads the screen.
 */
const pass = (ms: number) => act(() => void vi.advanceTimersByTime(ms));
const rewindAgent = vi.fn<DaemonClient["rewindAgent"]>();
const client = { rewindAgent } as unknown as DaemonClient;
sessionStore.getState().initializeSession("s", client);
const queries = new QueryClient();

beforeEach(() => {
  // What is not named here stays real, `queueMicrotask` for one, so promises settle as usual.
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout", "setInterval", "clearInterval", "Date"] });
  // A reset also drops the promise a test had returned. The clipboard mock is only cleared, as its
  // calls must go on resolving.
  rewindAgent.mockReset();
  copied.mockClear();
  // Vitest runs a function returned from `beforeEach` after the test.
  return () => vi.useRealTimers();
});

/**
 * The given props come last and win over the defaults. No `messageId` is set unless a test passes
 * one.
 */
function showMessage(props: Partial<ComponentProps<typeof UserMessage>>) {
  render(
    <FakeApp queryClient={queries}>
      <UserMessage serverId="s" agentId="a" message="Hi" timestamp={0} {...props} />
    </FakeApp>,
  );
}

const image: AttachmentMetadata = {
  id: "i",
  mimeType: "image/png",
  storageType: "web-indexeddb",
  storageKey: "i",
  createdAt: 0,
};

test("a prompt is copied as it was written", async () => {
  showMessage({ message: "  Hi \n" });
  fireEvent.click(screen.getByRole("button", { name: "Copy message" }));
  await vi.waitFor(() => screen.getByRole("button", { name: "Copied" }));
  // The second argument is undefined because the mocked environment getter returns nothing.
  expect(copied).toHaveBeenCalledExactlyOnceWith("  Hi \n", undefined);
  pass(1500);
  screen.getByRole("button", { name: "Copy message" });
});

test("images alone stand in the bubble, without a row below it", () => {
  vi.spyOn(console, "error").mockReturnValue();
  // A text of nothing but white space has to count as no text.
  showMessage({ message: " \n", images: [image] });
  screen.getByRole("button", { name: "Open image attachment" });
  expect(screen.queryByTestId("user-message-trailing-row")).toBeNull();
});

test("while a prompt is on its way it is busy, nothing can be done with it, and it says so when that lasts", () => {
  showMessage({ isPending: true });
  expect(screen.getByTestId("user-message").getAttribute("aria-busy")).toBe("true");
  expect(screen.queryByRole("button")).toBeNull();
  // The words are missing at first and must be there once 1000 ms have passed.
  expect(screen.queryByText("Sending...")).toBeNull();
  pass(1000);
  screen.getByText("Sending...");
});

// Each row lacks one of the two things needed: the first has the flag but no id, the second the id
// "m" but no flag.
test.each([
  ["without the daemon's id of the message", { capabilities: capabilities({ supportsRewindFiles: true }) }],
  ["where the agent can't", { messageId: "m", capabilities: capabilities({}) }],
])("%s there is no way back", (_, props) => {
  showMessage(props);
  expect(screen.queryByRole("button", { name: "Rewind to here" })).toBeNull();
});

test("a way back that was chosen locks the menu until it is done, and then tells what failed", async () => {
  // The promise stays open until the test rejects it, so the locked menu can be looked at in
  // between.
  const { promise, reject } = Promise.withResolvers<never>();
  rewindAgent.mockReturnValue(promise);
  showMessage({ messageId: "m", capabilities: capabilities({ supportsRewindFiles: true, supportsRewindBoth: true }) });
  const trigger = screen.getByRole("button", { name: "Rewind to here" });
  fireEvent.click(trigger);
  const menu = screen.getByTestId("rewind-menu-content");
  const items = () => within(menu).getAllByRole("menuitem");
  expect(items().map(({ textContent }) => textContent)).toEqual(["Rewind files only", "Rewind chat and files"]);
  fireEvent.click(items()[0]!);
  await vi.waitFor(() => expect(rewindAgent).toHaveBeenCalledExactlyOnceWith("a", "m", "files"));
  // Escape and a second choice are both tried while the first call is open. The menu must survive
  // the one and ignore the other, so a single call is still counted at the end.
  fireEvent.keyDown(window, { key: "Escape" });
  fireEvent.click(items()[1]!);
  expect(items().map((item) => item.getAttribute("aria-disabled"))).toEqual(["true", "true"]);
  await act(async () => reject(new Error("The files are gone.")));
  await vi.waitFor(() => expect(screen.queryByTestId("rewind-menu-content")).toBeNull());
  expect(rewindAgent).toHaveBeenCalledOnce();
  screen.getByText("The files are gone.");
});

// Zero is a duration and is told, while a stop after 300 ms gives no time at all. 61,000 ms read
// as 1m 1s. The patterns leave the form of the date open except for its year, and the last one
// refuses a label that begins with "Worked".
test.each([
  [{ durationMs: 0 }, "Worked for 0s"],
  [{ durationMs: 300, wasStopped: true }, "Stopped"],
  [{ durationMs: 5000, wasStopped: true }, "Stopped after 5s"],
  [{ durationMs: 61_000, completedAt: new Date(2020, 0, 2, 3, 4) }, /^Worked for 1m 1s, ended .*2020/],
  [{ completedAt: new Date(2020, 0, 2, 3, 4) }, /^(?!Worked).*2020/],
])("the footer of a turn with %j says %s", (props, label) => {
  render(<AssistantTurnFooter getContent={() => ""} {...props} />);
  expect(screen.getByLabelText(label)).toBeTruthy();
});

test("time goes on while it is seen, and catches up afterwards", () => {
  const startedAt = new Date();
  const draw = (active: boolean) => <LiveElapsed startedAt={startedAt} active={active} />;
  const { rerender, container } = render(draw(true));
  const read = () => container.textContent;
  pass(2000);
  expect(read()).toBe("2s");
  rerender(draw(false));
  // The text stands still while inactive, but the start does not move: 2 s and 60 s make 62 s,
  // hence "1m 2s" as soon as it is active again.
  pass(60_000);
  expect(read()).toBe("2s");
  rerender(draw(true));
  expect(read()).toBe("1m 2s");
});

test("a change of the task list unfolds to the list", () => {
  const items = [{ text: "Look", completed: true }];
  render(<TodoListCard items={items} activity={{ type: "completed", task: "Look" }} />);
  const header = screen.getByRole("button");
  // The label and the task are separate texts, which `textContent` joins without a space.
  expect(header.textContent).toBe("CompletedLook");
  fireEvent.click(header);
  screen.getByLabelText("Look");
});
