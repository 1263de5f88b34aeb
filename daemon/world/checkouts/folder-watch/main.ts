import { parentPort } from "node:worker_threads";
import type { WatchNews, WatchOrder } from "./folder-watch.ts";
import { describeWatchFailure } from "./watch-failure.ts";
import { WatchedTree } from "./watched-tree.ts";

const trees = new Map<number, WatchedTree>();
const tell = (news: WatchNews) => parentPort!.postMessage(news);

parentPort!.on("message", ({ id, root, ignored }: WatchOrder) => {
  if (root === undefined) {
    trees.get(id)?.close();
    trees.delete(id);
    return;
  }
  const failed = (error: unknown) => {
    trees.delete(id);
    tell({ id, failure: describeWatchFailure(error) });
  };
  try {
    trees.set(id, new WatchedTree(root, new Set(ignored), { changed: () => tell({ id }), failed }));
    tell({ id }); // Something may have changed before.
  } catch (error) {
    failed(error);
  }
});
