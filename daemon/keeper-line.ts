import { joinRun } from "../src/base/join-run.ts";
import type { UpdatePhase } from "./sessions/daemon-facts.ts";
import type { KeeperNews, KeeperService, WorkerNews } from "./worker-keeper.ts";

/** What the process that keeps this worker offers to do for it. An older one offers nothing. */
export const keeperServices: readonly string[] = process.argv.slice(2);

export function tellKeeper(news: WorkerNews): void {
  if (process.connected) process.send!(news, () => {}); // Where it has just gone, "disconnect" follows.
}

const asked = new Map<KeeperService, Promise<string>>();

/**
 * Gives the version that is ready to take over from this worker, or fails with the reason why none is. Several who ask at
 * once wait for the same.
 */
export function askKeeper(service: KeeperService, tell: (phase: UpdatePhase) => void = () => {}): Promise<string> {
  return joinRun(asked, service, () => ask(service, tell));
}

function ask(service: KeeperService, tell: (phase: UpdatePhase) => void): Promise<string> {
  return new Promise((resolve, reject) => {
    const take = ({ service: answered, answer }: KeeperNews) => {
      if (answered !== service) return;
      if (answer.kind === "phase") return tell(answer.phase);
      process.off("message", take);
      if (answer.kind === "done") resolve(answer.version);
      else reject(new Error(answer.reason));
    };
    process.on("message", take);
    tellKeeper({ kind: service });
  });
}
