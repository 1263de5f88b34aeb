/*
 * Turns a desktop address into a transport whose frames pass through the shell as commands and
 * events. Each transport makes its own session id, sends it with every command and ignores events
 * that bear another. Opening runs in the background once the transport has been created: it
 * subscribes first and then asks for the session. `isOpen` and `isClosed` guard both directions,
 * and closing is final.
 */
import { fromByteArray, toByteArray } from "base64-js";
import { Listeners } from "@/base/listeners";
import { newId } from "@/base/random";
import type { DaemonTransport, DaemonTransportFactory } from "@/client/transport/daemon-transport";
import type { DesktopDaemonTransport } from "../clients/client-config";
import { buildDesktopDaemonTransportUrl, parseDesktopDaemonTransportUrl } from "./desktop-transport-url";
import {
  defaultLocalDaemonTransportRpc,
  type LocalDaemonTransportRpc,
  type LocalTransportEvent,
} from "./local-transport-sessions";

/** The shell takes no headers, so a password travels only inside the hello. */
export function createDesktopDaemonTransportFactory(rpc = defaultLocalDaemonTransportRpc): DaemonTransportFactory {
  return ({ url }) => openDesktopTransport(rpc, url);
}

/**
 * A malformed address throws here, straight to the caller; later failures reach the error
 * listeners instead.
 */
function openDesktopTransport(rpc: LocalDaemonTransportRpc, url: string): DaemonTransport {
  const target = parseDesktopDaemonTransportUrl(url);
  const sessionId = `local-session-${newId()}`;
  const opened = new Listeners();
  const messages = new Listeners<unknown>();
  const closed = new Listeners<unknown>();
  const errors = new Listeners<unknown>();
  let isOpen = false;
  let isClosed = false;
  let stopListening: (() => void) | undefined;

  // After closing, failures are swallowed, including a rejected close command, which would
  // otherwise be an unhandled rejection.
  const fail = (error: unknown) => {
    if (!isClosed) errors.call(error);
  };

  function handle(event: LocalTransportEvent): void {
    if (isClosed || event.sessionId !== sessionId) return;
    switch (event.kind) {
      case "open":
        // A repeated open is not announced again.
        if (isOpen) return;
        isOpen = true;
        return opened.call();
      case "message":
        if (event.text !== null) messages.call(event.text);
        else if (event.binaryBase64 !== null) messages.call(toByteArray(event.binaryBase64));
        return;
      case "close":
        // Passes the event on and leaves the subscription in place; that ends when the transport's
        // own `close` is called.
        return closed.call(event);
      default:
        errors.call(event.error ?? "Local daemon transport error");
    }
  }

  /** Listens first, so that nothing of the session is missed. */
  async function open(): Promise<void> {
    const stop = await rpc.listenToEvents(handle);
    // `close` may have run during the wait, when there was no `stopListening` to call yet, so the
    // subscription is ended here and no session is opened.
    if (isClosed) return stop();
    stopListening = stop;
    await rpc.openSession({ sessionId, target });
  }
  open().catch(fail);

  return {
    send(frame) {
      // Frames sent before the open event are dropped, not kept for later.
      if (!isOpen) return;
      const message = typeof frame === "string" ? { text: frame } : { binaryBase64: fromByteArray(frame) };
      rpc.sendMessage({ sessionId, ...message }).catch(fail);
    },
    close() {
      if (isClosed) return;
      // Set before the command goes out, so that a second call does nothing and a failure to close
      // stays silent.
      isClosed = true;
      rpc.closeSession(sessionId).catch(fail);
      stopListening?.();
    },
    onOpen: (callback) => opened.add(callback),
    onMessage: (callback) => messages.add(callback),
    onClose: (callback) => closed.add(callback),
    onError: (callback) => errors.add(callback),
  };
}

/** For daemons that a page cannot reach by itself: through a local socket, a named pipe or SSH. */
export const desktopDaemonTransport: DesktopDaemonTransport = {
  buildUrl: buildDesktopDaemonTransportUrl,
  createFactory: () => createDesktopDaemonTransportFactory(),
};
