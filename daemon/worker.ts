import { existsSync } from "node:fs";
import { toString as drawCode } from "qrcode";
import { portIsTaken } from "../scripts/own-port.mjs";
import { toErrorMessage } from "../src/base/error-message.ts";
import { startDaemon } from "./daemon.ts";
import { askKeeper, keeperServices, tellKeeper } from "./keeper-line.ts";
import { findOwnAddresses } from "./own-addresses.ts";
import type { UpdatePhase } from "./sessions/daemon-facts.ts";
import * as settings from "./settings.ts";
import { isRefusal } from "./start-refusal.ts";
import { outliveLog, refusedCode, restartCode, updatedCode } from "./worker-keeper.ts";
import { tellOfGroups } from "./world/process-group.ts";

function stop(error: NodeJS.ErrnoException): never {
  console.error(error.code === "EADDRINUSE" ? portIsTaken : `The daemon could not start: ${error.message}`);
  process.exit(isRefusal(error) ? refusedCode : 1);
}

outliveLog();
tellOfGroups((id, isThere) => tellKeeper({ kind: "group", id, isThere }));

const codes = { restart: restartCode, update: updatedCode, shutdown: 0 };
/** A successor starts with what the checkout holds by now. This worker makes room for it when that is ready. */
async function prepareRestart(): Promise<void> {
  try {
    await askKeeper("prepare");
  } catch (error) {
    const reason = `The host goes on as it is, since its successor could not start. ${toErrorMessage(error)}`;
    console.error(`[Daemon] ${reason}`);
    throw new Error(reason, { cause: error });
  }
}
const options = {
  ...settings,
  demo: true,
  beginsWithDemo: true,
  end: (how: keyof typeof codes) => close(codes[how]),
  ...(keeperServices.includes("prepare") && { prepareRestart }),
  ...(keeperServices.includes("update") && {
    update: (tell: (phase: UpdatePhase) => void) => askKeeper("update", tell),
  }),
};
const isFirstStart = !existsSync(settings.home);
const starting = startDaemon(options).catch(stop);

let closing = false;
/** A start that is under way comes to its end first: half a demo project would stay half for good. */
function close(code = 0): void {
  if (closing) return;
  closing = true;
  void starting
    .then((daemon) => daemon.close())
    .catch((error: unknown) => console.error("[Daemon] Not everything could be closed", error))
    .then(() => process.exit(code));
}
process.on("SIGINT", () => close());
process.on("SIGTERM", () => close());
process.on("SIGHUP", () => close()); // its terminal was closed
process.on("disconnect", () => close()); // the parent is gone
// A rejection that is not handled must not end the process, and with it the agents and terminals.
process.on("unhandledRejection", (error) => console.error("[Daemon] Something in the background has failed", error));

const daemon = await starting;
tellKeeper({ kind: "ready" });
if (!closing) {
  const { here, fromOthers } = findOwnAddresses(settings.address, daemon.port);
  const { pairingUrl } = daemon;
  if (pairingUrl) {
    console.log(`To add this host, scan the code with the Ruvak app, or open the link where Ruvak runs:`);
    console.log(await drawCode(pairingUrl, { type: "terminal", small: true, errorCorrectionLevel: "M" }));
    console.log(`${pairingUrl}\n`);
  }
  if (isFirstStart && !settings.password) {
    console.log("Where others have accounts on this machine, set RUVAK_PASSWORD: else they can run commands as you.");
  }
  const elsewhere = fromOthers.filter((address) => address !== here);
  if (elsewhere.length > 0) console.log(`From other devices on your network: ${elsewhere.join(" or ")}`);
  console.log(`Ruvak is ready: ${here}`);
}
