import { z } from "zod";
import { getDesktopHost, invokeDesktopCommand } from "@/device/desktop-bridge";
import { listenToDesktopEvent } from "@/device/desktop-events";
import type { DesktopDaemonTransportTarget } from "../clients/client-config";

const text = z.string().regex(/\S/).nullable().catch(null);
const LocalTransportEventSchema = z.object({
  sessionId: text.transform((value) => value ?? ""),
  /** "open", "message" or "close"; anything else is an error. */
  kind: text.transform((value) => value ?? "error"),
  text,
  binaryBase64: text,
  code: z.number().nullable().catch(null),
  reason: text,
  error: text,
});
/** What has happened on one of the lines that the desktop shell holds. */
export type LocalTransportEvent = z.infer<typeof LocalTransportEventSchema>;

/** The lines that the desktop shell holds to daemons, each known by an id of our making. */
export interface LocalDaemonTransportRpc {
  openSession(session: { sessionId: string; target: DesktopDaemonTransportTarget }): Promise<unknown>;
  /** Hears of every session. Gives back what ends that. */
  listenToEvents(handler: (event: LocalTransportEvent) => void): Promise<() => void>;
  /** The shell keeps the order of the calls. */
  sendMessage(message: { sessionId: string; text?: string; binaryBase64?: string }): Promise<unknown>;
  closeSession(sessionId: string): Promise<unknown>;
}

export const defaultLocalDaemonTransportRpc: LocalDaemonTransportRpc = {
  openSession: (session) => invokeDesktopCommand("open_local_daemon_transport", session),
  async listenToEvents(handler) {
    if (!getDesktopHost()?.events?.on) throw new Error("Desktop events API is unavailable.");
    return listenToDesktopEvent("local-daemon-transport-event", (payload) => {
      const event = LocalTransportEventSchema.safeParse(payload).data;
      if (event) handler(event);
    });
  },
  sendMessage: (message) => invokeDesktopCommand("send_local_daemon_transport_message", message),
  closeSession: (sessionId) => invokeDesktopCommand("close_local_daemon_transport", { sessionId }),
};
