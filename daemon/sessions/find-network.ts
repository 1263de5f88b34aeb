import { isIPv6 } from "node:net";

/**
 * What all addresses of one home or machine have in common, to count strangers by. Whoever has one of the newer addresses
 * has billions of them, which begin alike.
 */
export function findNetwork(address = ""): string {
  const mapped = address.replace(/^::ffff:(?=\d+\.)/i, "");
  if (!isIPv6(mapped)) return mapped;
  const [start = [], end] = mapped.split("::").map((part) => part.split(":"));
  const groups = end ? [...start, ...Array<string>(8 - start.length - end.length).fill("0"), ...end] : [...start];
  return groups.slice(0, 4).join(":");
}
