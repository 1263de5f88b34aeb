import { LiveFileModel } from "@/explorer/file/live-file-model";
import type { FileVersion } from "@/protocol/file-messages";
import type { Row } from "./row.ts";

const settle = () => new Promise((resolve) => setTimeout(resolve));

/** How often a file is read again that changes 50 times while it is read. */
async function countReadsAfterABurst(): Promise<number> {
  const target = { cwd: "/", path: "log" };
  const version: FileVersion = { ...target, status: "ready", size: 0, modifiedAt: "" };
  const file = { ...version, kind: "text", mime: "text/plain", bytes: new Uint8Array() } as const;
  let announce: ((version: FileVersion) => void) | undefined;
  let endRead: (() => void) | undefined;
  let reads = 0;
  const model = new LiveFileModel();
  const session = {
    async subscribe(_target: object, onVersion: (version: FileVersion) => void) {
      announce = onVersion;
      return { initial: version, unsubscribe: () => {} };
    },
    read() {
      reads += 1;
      return new Promise<typeof file>((resolve) => {
        endRead = () => resolve(file);
      });
    },
  };
  model.open({ session, target, liveUpdates: true });
  await settle();
  for (let n = 0; n < 50; n += 1) announce?.(version);
  for (let n = 0; n < 50; n += 1) {
    endRead?.();
    await settle();
  }
  return reads - 1;
}

export const rows: Promise<Row[]> = countReadsAfterABurst().then((reads) => [
  { name: "50 changes of a file while it is read: further reads", figure: reads, bound: 1 },
]);
