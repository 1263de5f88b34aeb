import { WorkerKeeper } from "./worker-keeper.ts";

// The daemon alone, from a checkout that somebody else looks after.
new WorkerKeeper().start();
