/*
 * Builds the web app, starts a relay that serves it, and prints the setting that leads a daemon
 * there.
 */
import { buildWeb } from "../../scripts/build-app.ts";
import { findOwnAddresses } from "../own-addresses.ts";
import { serveFolder } from "../serve-folder.ts";
import { address, dist, relay } from "../settings.ts";
import { startRelay } from "./relay.ts";

buildWeb({ dist });
const port = Number(relay?.split(":").at(-1) ?? 0);
const { endpoint } = await startRelay({ port, address, pages: serveFolder(dist) });
const { fromOthers } = findOwnAddresses(address, Number(endpoint.split(":").at(-1)));
/**
 * A setting like ":8080" names no host, so an address that others can reach goes before the
 * loopback one.
 */
const known = relay && !relay.startsWith(":") ? relay : (fromOthers[0]?.replace("http://", "") ?? endpoint);
console.log(`The relay is ready. Start the daemon with RUVAK_RELAY=${known}`);
