import { Listeners } from "../src/base/listeners.ts";
import { DaemonClient } from "../src/client/daemon-client.ts";

export const frameOf = (message: object) => JSON.stringify({ type: "session", message });

const never = () => () => {};

/** A client, and the line on which it hears what `say` gives it. Each of its frames goes to `take`. */
export function connectClient(take: (frame: string, say: (frame: string) => void) => void = () => {}) {
  const heard = new Listeners<unknown>();
  const say = (frame: string) => heard.call(frame);
  const transport = {
    send: (frame: string | Uint8Array) => take(String(frame), say),
    close() {},
    onOpen: never,
    onClose: never,
    onError: never,
    onMessage: (callback: (data: unknown) => void) => heard.add(callback),
  };
  const client = new DaemonClient({ url: "ws://host", clientId: "bench", transportFactory: () => transport });
  void client.connect();
  const features = { ownedSubscriptions: true };
  say(frameOf({ type: "status", payload: { status: "server_info", serverId: "host", features } }));
  return { client, say };
}
