/*
 * Takes a message back with `useRewindAgentMutation` inside the provider and checks the field
 * before and after the timeline is fetched again. The field is a plain variable, and the fetch is
 * a promise the test holds open, so that something can happen in between.
 */
import { fireEvent, render, screen } from "@testing-library/react";
import { expect, test, vi } from "vitest";
import type { DaemonClient } from "@/client/daemon-client";
import { sessionStore } from "@/session/session-store";
import { FakeApp } from "../../../../tests/fakes/app";
import { RewindComposerRestoreProvider } from "./rewind-composer-restore";
import { useRewindAgentMutation } from "./use-rewind-agent-mutation";

const refreshed = vi.hoisted(() => vi.fn<() => Promise<void>>());
vi.mock("@/host-runtime/store/get-host-runtime-store", () => ({
  getHostRuntimeStore: () => ({ fetchAgentTimeline: refreshed }),
}));

const client = { rewindAgent: async () => null } as unknown as DaemonClient;
sessionStore.getState().initializeSession("s", client);

function Message() {
  const { rewindAgent } = useRewindAgentMutation({ serverId: "s", agentId: "a", messageId: "m" });
  return <button onClick={() => void rewindAgent({ mode: "conversation", rewoundText: "Hi" })}>Back</button>;
}

// After the name come the text in the field at the start, the text while the fetch is open, and
// the text at the end.
test.each([
  ["a message that is sent again at once does not come back to the field", "", "Hi", ""],
  ["a message that found the field taken comes once it is free", "Other", "Other", "Hi"],
])("%s", async (_, typed, sent, left) => {
  let text = typed;
  const onRewindComplete = vi.fn<() => void>();
  const { promise, resolve } = Promise.withResolvers<void>();
  refreshed.mockReset().mockReturnValue(promise);
  render(
    <FakeApp>
      <RewindComposerRestoreProvider
        textSource={{ getSnapshot: () => text }}
        setText={(next) => (text = next)}
        onRewindComplete={onRewindComplete}
      >
        <Message />
      </RewindComposerRestoreProvider>
    </FakeApp>,
  );
  fireEvent.click(screen.getByText("Back"));
  await vi.waitFor(() => expect(refreshed).toHaveBeenCalled());
  expect(text).toBe(sent);
  // The field is emptied during the fetch, as sending does. "Hi" was already there in the first
  // case and must stay away; in the second "Other" had kept it out, so it comes now.
  text = "";
  resolve();
  await vi.waitFor(() => expect(onRewindComplete).toHaveBeenCalledOnce());
  expect(text).toBe(left);
});
