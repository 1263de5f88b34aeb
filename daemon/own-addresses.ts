import { networkInterfaces } from "node:os";

const everywhere = new Set(["0.0.0.0", "::", ""]);
const loopback = /^(localhost|127\.|::1$)/;
/** Of network cards. What is left are bridges of containers and the like, which other devices seldom reach. */
const cards = /^(e[nt]|wl|wifi|wi-fi)/i;

const inAddress = (host: string) => (host.includes(":") ? `[${host}]` : host);

/**
 * How this machine's own programs reach a daemon that listens there, and how other devices do, the likeliest way first:
 * by numbers, since the machine's name may lead nowhere else.
 */
export function findOwnAddresses(address: string, port: number): { here: string; fromOthers: string[] } {
  const write = (host: string) => `http://${inAddress(host)}:${port}`;
  if (loopback.test(address)) return { here: write(address), fromOthers: [] };
  if (!everywhere.has(address)) return { here: write(address), fromOthers: [write(address)] };
  const found = Object.entries(networkInterfaces()).flatMap(([name, all = []]) =>
    all.filter(({ internal, family }) => !internal && family === "IPv4").map((each) => ({ name, host: each.address })),
  );
  const [likely, others] = [true, false].map((isCard) => found.filter(({ name }) => cards.test(name) === isCard));
  return { here: write("127.0.0.1"), fromOthers: [...likely!, ...others!].map(({ host }) => write(host)) };
}
