import { spawn } from "node:child_process";
import { port } from "../daemon/settings.ts";

// The page of the development server comes from there, so it has to be told where this checkout's daemon listens.
const env = { ...process.env, EXPO_PUBLIC_DAEMON: `localhost:${port}` };
console.log(
  "Any page that comes from the development server's port could run commands on this machine. The daemon lets it in " +
    "only when it was started so: RUVAK_ORIGINS=http://localhost:8081 npm start",
);
const server = spawn("expo", ["start", "--web"], { stdio: "inherit", env, shell: process.platform === "win32" });
server.on("exit", (status) => process.exit(status ?? 1));
process.on("SIGINT", () => {}); // the terminal sends it to the server as well
process.on("SIGTERM", () => server.kill());
