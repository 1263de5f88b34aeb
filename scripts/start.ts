import { runDaemon } from "../daemon/main.ts";
import { dist } from "../daemon/settings.ts";
import { buildWeb } from "./build-app.ts";

try {
  buildWeb({ dist, routes: process.env["GALLERY"] ? "src/gallery" : "src/routes" });
  runDaemon();
} catch (error) {
  console.error(error instanceof Error ? error.message : error);
  process.exitCode = 1;
}
