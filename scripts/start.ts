import { WorkerKeeper } from "../daemon/worker-keeper.ts";
import { preparePages } from "./prepare.ts";
import { CheckoutUpkeep } from "./checkout-upkeep.ts";

const upkeep = new CheckoutUpkeep();
try {
  preparePages();
} catch (error) {
  console.error(error instanceof Error ? error.message : error);
  if (!upkeep.begin() || !(await upkeep.goBack("Its pages could not be built"))) process.exit(1);
}
new WorkerKeeper(upkeep).start();
