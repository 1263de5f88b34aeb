import { spawn } from "node:child_process";
import { port } from "../daemon/settings.ts";

// The page of the development server comes from there, so it has to be told where this checkout's daemon listens.
const env = { ...process.env, EXPO_PUBLIC_DAEMON: `localhost:${port}` };
const server = spawn("expo", ["start", "--web"], { stdio: "inherit", env, shell: process.platform === "win32" });
server.on("exit", (status) => process.exit(status ?? 1));
process.on("SIGINT", () => {}); // the terminal sends it to the server as well
process.on("SIGTERM", () => server.kill());
