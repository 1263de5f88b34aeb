/*
 * Draws SessionProvider with a fake connected client and takes one host session through its life:
 * start, focus, a viewed timeline, loss of the connection, a change of client and the end. The
 * runtime store is mocked, but the timeline owner inside it comes from the real
 * createViewedTimelineOwner, so the subscription requests on the fake line come from real code.
 * The steps build on each other and share the mutable host object, so their order matters.
 */
import "@/ui/register-themes";
import { act, render } from "@testing-library/react";
import { expect, test, vi } from "vitest";
import { createConnectedClient } from "../../../tests/fakes/daemon-line";
import { getHostRuntimeStore } from "@/host-runtime/store/get-host-runtime-store";
import { sessionStore } from "@/session/session-store";
import { createViewedTimelineOwner } from "@/session/timeline/create-viewed-timeline-owner";
import { ToastApiProvider } from "@/ui/overlays/toast";
import { SessionProvider } from "./session-provider";

/**
 * Hoisted because vi.mock factories run before the ordinary constants of the module exist.
 */
const host = vi.hoisted(() => ({ connectionStatus: "online", changed: () => {} }));
vi.mock("@/host-runtime/store/get-host-runtime-store", () => {
  const store: Partial<ReturnType<typeof getHostRuntimeStore>> = {
    subscribe: (_serverId, listener) => {
      host.changed = listener;
      return () => {};
    },
    // The same object comes back on every call, so the test changes connectionStatus first and
    // then calls changed to have it read again.
    getSnapshot: () => host as never,
    createViewedTimelineOwner: (serverId, ports) =>
      createViewedTimelineOwner({
        serverId,
        ports,
        replica: { prepare: async () => {}, timelineUpdated() {} },
        replaceDemandedAgentIds() {},
        drainQueuedAgentMessage() {},
        // Never settles, so no page of a timeline arrives during the test.
        requestPage: () => new Promise(() => {}),
      }),
  };
  return { getHostRuntimeStore: () => store };
});
vi.mock("@/replica/workspace/push-notifications", () => ({ startPushNotifications: () => () => {} }));

const toasts = { show() {}, copied() {}, error() {} };
/** The one request of this type. */
function asked({ line }: ReturnType<typeof createConnectedClient>, type: string) {
  // Throws until exactly one request is there, which makes vi.waitFor try again; a second request
  // would fail it too.
  const sent = line.sent(type);
  expect(sent).toHaveLength(1);
  return sent;
}

const session = () => sessionStore.getState().sessions.get("host")!;

test("a host's session lives as long as its client, and says what the person looks at", async () => {
  const { initializeSession, setFocusedAgentId, setInitializingAgents } = sessionStore.getState();
  const [first, second] = [createConnectedClient(), createConnectedClient()];
  initializeSession("host", first.client);
  const draw = ({ client }: typeof first) => (
    <ToastApiProvider api={toasts}>
      <SessionProvider serverId="host" client={client} />
    </ToastApiProvider>
  );
  const { rerender, unmount } = render(draw(first));
  const feeds = await vi.waitFor(() => asked(first, "session.events.set_subscription.request"));
  expect(feeds[0]!["events"]).toHaveLength(8);
  expect(session().serverInfo?.serverId).toBe("host");

  act(() => setFocusedAgentId("host", "a"));
  // The last heartbeat counts, since earlier ones may have gone out before the agent had the
  // focus.
  expect(first.line.sent("client_heartbeat").at(-1)).toMatchObject({ focusedAgentId: "a", appVisible: true });
  act(() => session().viewedTimelineSync!.replaceVisibleAgentIds("screen", ["a"]));
  await vi.waitFor(() => asked(first, "agent.timeline.set_subscription.request"));

  // One agent stands as initializing, and going offline has to empty the map.
  setInitializingAgents("host", new Map([["a", true]]));
  host.connectionStatus = "offline";
  act(() => host.changed());
  expect(session().initializingAgents.size).toBe(0);

  host.connectionStatus = "online";
  // Kept to compare identity: another client must bring another owner, not the old one with a new
  // line.
  const before = session().viewedTimelineSync;
  rerender(draw(second));
  await vi.waitFor(() => asked(second, "session.events.set_subscription.request"));
  expect(session().viewedTimelineSync).not.toBe(before);
  act(() => session().viewedTimelineSync!.replaceVisibleAgentIds("screen", ["a"]));
  await vi.waitFor(() => asked(second, "agent.timeline.set_subscription.request"));
  unmount();
  expect(session().viewedTimelineSync).toBeNull();
});
