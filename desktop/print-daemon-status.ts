// What the command-line tool runs: node desktop/print-daemon-status.ts PORT HOME
import { BuiltInDaemon } from "./built-in-daemon.ts";

const [port, home = ""] = process.argv.slice(2);
const daemon = new BuiltInDaemon({ port: Number(port), home, password: process.env["RUVAK_PASSWORD"] });
// Only the window knows who has started it.
const { desktopManaged: _, ownedByDesktop: __, ...status } = await daemon.status();
console.log(JSON.stringify(status, null, 2));
