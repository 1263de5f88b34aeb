import { once } from "node:events";
import { createServer } from "node:net";

/**
 * It is to stay free while the daemon that uses it is down. So it lies below those that systems give to whoever asks for
 * any: another play's daemon would get it, and the messages meant for this one.
 */
export async function findFreePort(): Promise<number> {
  for (;;) {
    const port = 20_000 + Math.floor(Math.random() * 12_000);
    const server = createServer().listen(port, "127.0.0.1");
    const isFree = await once(server, "listening").then(
      () => true,
      () => false,
    );
    server.close();
    if (isFree) return port;
  }
}
