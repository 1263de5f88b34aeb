import { startDaemon } from "./daemon.ts";
import { restartCode } from "./main.ts";
import { dist, home, password, port, relay, speed } from "./settings.ts";

function stop(sentence: string): never {
  console.error(sentence);
  process.exit(1);
}

const end = (how: "restart" | "shutdown") => close(how === "restart" ? restartCode : 0);
const options = { port, dist, home, password, relay, speed, demo: true, end };
const daemon = await startDaemon(options).catch((error: NodeJS.ErrnoException) =>
  stop(
    error.code === "EADDRINUSE"
      ? `Port ${port} is in use. Stop what runs there, or choose another with RUVAK_PORT.`
      : `The daemon could not start: ${error.message}`,
  ),
);
console.log(`Ruvak is ready: http://127.0.0.1:${daemon.port}`);
if (daemon.pairingUrl) console.log(`To pair through the relay: ${daemon.pairingUrl}`);

let closing = false;
function close(code = 0): void {
  if (closing) return;
  closing = true;
  void daemon.close().then(() => process.exit(code));
}
process.on("SIGINT", () => close());
process.on("SIGTERM", () => close());
process.on("disconnect", () => close()); // the parent is gone
