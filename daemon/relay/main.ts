import { relay } from "../settings.ts";
import { startRelay } from "./relay.ts";

const port = Number(relay?.split(":").at(-1) ?? 0);
const { endpoint } = await startRelay({ port });
console.log(`The relay is ready. Start the daemon with RUVAK_RELAY=${endpoint}`);
