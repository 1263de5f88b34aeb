import { writeFile } from "node:fs/promises";
import { join } from "node:path";
import { DaemonClient } from "../../src/client/daemon-client.ts";

/** In seconds. */
interface Times {
  /** From the moment when a client comes until it has what is different. */
  first: number;
  /** From a change of a file until it shows. */
  next: number;
}

/** Opens the changes of a large repository, as a page does that follows all workspaces. */
export async function timeChanges(port: number, cwd: string): Promise<Times> {
  const begun = performance.now();
  const client = new DaemonClient({ url: `ws://127.0.0.1:${port}/ws`, clientId: "bench" });
  await client.connect();
  const changes = client.observeCheckoutDiff(cwd, { mode: "uncommitted" });
  const shown = new Promise<number>((resolve) => {
    changes.subscribe({ snapshot() {}, update: () => resolve(performance.now()) });
  });
  const statuses = client.observeEvents(["checkout_status_update"]);
  await changes.ready;
  const first = performance.now();
  await statuses.ready;
  await new Promise((resolve) => setTimeout(resolve, 2000));
  const changed = performance.now();
  await writeFile(join(cwd, "new.txt"), `${changed}`);
  const next = (await shown) - changed;
  await client.close();
  return { first: (first - begun) / 1000, next: next / 1000 };
}
