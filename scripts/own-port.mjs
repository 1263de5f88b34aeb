// `npm start` looks here first: it can take minutes until the daemon itself finds its port taken. Runs with nothing
// installed, as launch.mjs does.
import { createServer } from "node:net";
import { argv } from "node:process";
import { fileURLToPath } from "node:url";

export const port = Number(process.env.RUVAK_PORT ?? 6767);
/** The address to listen on. With this one, only programs of this machine reach the daemon. */
export const address = process.env.RUVAK_LISTEN ?? "127.0.0.1";

export const portIsTaken = `Port ${port} is in use. Stop what runs there, or choose another with RUVAK_PORT.`;

if (argv[1] === fileURLToPath(import.meta.url)) {
  const server = createServer();
  server.on("error", (error) => {
    if (error.code !== "EADDRINUSE") return; // The daemon has more to say of it.
    console.error(portIsTaken);
    process.exitCode = 1;
  });
  server.listen(port, address, () => server.close());
}
