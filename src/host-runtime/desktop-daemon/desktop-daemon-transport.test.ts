/*
 * Checks the address code by itself, then a whole transport run against a stubbed `desktop`
 * global. `openLine` installs that stub, opens a transport on it and hands back the spies together
 * with `deliver`, which plays the shell's events. Opens, messages and errors all land in one
 * `heard` list, so their order is compared as well as their values. The global outlives a test
 * unless it is removed, hence the `afterEach`.
 */
import { afterEach, expect, test, vi } from "vitest";
import type { DesktopHost } from "@/device/desktop-bridge";
import { desktopDaemonTransport } from "./desktop-daemon-transport";
import { buildDesktopDaemonTransportUrl, parseDesktopDaemonTransportUrl } from "./desktop-transport-url";

const socket = { transportType: "socket", transportPath: "/run/my app/daemon.sock" } as const;
const ssh = { transportType: "ssh", host: "me@box" } as const;

afterEach(() => vi.unstubAllGlobals());

// The blank in the socket path has to survive the query string, where it is written as `+`. The
// ports travel as text and must come back as numbers.
test.each([socket, ssh, { ...ssh, sshPort: 22, daemonPort: 6767 }])("an address gives back its target %j", (target) =>
  expect(parseDesktopDaemonTransportUrl(buildDesktopDaemonTransportUrl(target))).toEqual(target),
);

// In the second case `+` decodes to a blank, which trims to nothing, so the path is refused
// although `socket` is a known type.
test.each([
  ["http://socket?path=a", "Unsupported desktop transport URL: http://socket?path=a"],
  ["ruvak+desktop://socket?path=+", "Invalid desktop transport target: ruvak+desktop://socket?path=+"],
  ["ruvak+desktop://ssh?host=-oProxyCommand", "Invalid SSH transport target: ruvak+desktop://ssh?host=-oProxyCommand"],
])("refuses %s", (url, message) => expect(() => parseDesktopDaemonTransportUrl(url)).toThrow(message));

function openLine() {
  let deliver!: (event: unknown) => void;
  const stop = vi.fn<() => void>();
  const invoke = vi.fn<NonNullable<DesktopHost["invoke"]>>(async () => {});
  const on = async (_: string, listener: typeof deliver) => {
    deliver = listener;
    return stop;
  };
  vi.stubGlobal("desktop", { platform: "linux", invoke, events: { on } });
  const transport = desktopDaemonTransport.createFactory()({
    url: desktopDaemonTransport.buildUrl(socket),
    headers: {},
  });
  const heard: unknown[] = [];
  transport.onOpen(() => heard.push("open"));
  transport.onMessage((data) => heard.push(data));
  transport.onError((error) => heard.push(error));
  // Looks `deliver` up at the time of the call, so it does not matter whether the listener was
  // already registered when `openLine` returned.
  return { transport, invoke, heard, stop, deliver: (event: unknown) => deliver(event) };
}

test("carries frames both ways over its own session only", async () => {
  const { transport, invoke, heard, stop, deliver } = openLine();
  transport.send("too early");
  // The first call is the opening one, which shows that the early frame was dropped, not queued.
  await vi.waitFor(() => expect(invoke).toHaveBeenCalledOnce());
  const [command, args] = invoke.mock.calls[0]!;
  expect([command, args]).toEqual(["open_local_daemon_transport", { sessionId: expect.any(String), target: socket }]);
  const sessionId = args?.["sessionId"];

  deliver({ sessionId: "another", kind: "message", text: "not ours" });
  // Two opens are sent, one wrapped in `payload` and one bare, but just one "open" may be heard.
  deliver({ payload: { sessionId, kind: "open" } });
  deliver({ sessionId, kind: "open" });
  // Text wins when an event carries both forms; the next event, with bytes alone, is decoded from
  // "AAE=" to 0 and 1.
  deliver({ sessionId, kind: "message", text: "hi", binaryBase64: "AAE=" });
  deliver({ sessionId, kind: "message", binaryBase64: "AAE=" });
  // Without a kind the event counts as an error, and without an error text it gets the general
  // message.
  deliver({ sessionId });
  expect(heard).toEqual(["open", "hi", new Uint8Array([0, 1]), "Local daemon transport error"]);

  transport.send("text");
  transport.send(new Uint8Array([0, 1]));
  transport.close();
  transport.close();
  // `stop` is a mere spy and detaches nothing, so it is the transport's own closed flag that keeps
  // this out of `heard`.
  deliver({ sessionId, kind: "message", text: "too late" });
  expect(invoke.mock.calls.slice(1)).toEqual([
    ["send_local_daemon_transport_message", { sessionId, text: "text" }],
    ["send_local_daemon_transport_message", { sessionId, binaryBase64: "AAE=" }],
    ["close_local_daemon_transport", { sessionId }],
  ]);
  expect(stop).toHaveBeenCalledOnce();
  expect(heard).toHaveLength(4);
});

test("opens nothing once it is closed, and says so where there is no desktop shell", async () => {
  const { transport, invoke, stop } = openLine();
  // Closes while listening is still being set up: the listener is then stopped as soon as it
  // exists, and no open command is sent.
  transport.close();
  await vi.waitFor(() => expect(stop).toHaveBeenCalledOnce());
  expect(invoke.mock.calls.map(([command]) => command)).toEqual(["close_local_daemon_transport"]);

  vi.unstubAllGlobals();
  const url = desktopDaemonTransport.buildUrl(socket);
  // The failure arrives as a rejected promise, so a callback added right after creation still
  // hears it.
  const error = new Promise((resolve) => desktopDaemonTransport.createFactory()({ url, headers: {} }).onError(resolve));
  expect(await error).toEqual(new Error("Desktop events API is unavailable."));
});
