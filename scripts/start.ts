import { WorkerKeeper } from "../daemon/worker-keeper.ts";
import { preparePages } from "./prepare.ts";
import { CheckoutUpkeep } from "./checkout-upkeep.ts";

try {
  preparePages();
  new WorkerKeeper(new CheckoutUpkeep()).start();
} catch (error) {
  console.error(error instanceof Error ? error.message : error);
  process.exitCode = 1;
}
