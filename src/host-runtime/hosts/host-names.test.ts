/*
 * Checks the names given to hosts that share a label, from the plain label through place and port
 * to the server id.
 */
import { expect, test } from "vitest";
import { createHostConnection } from "./host-connection";
import { nameHost } from "./host-names";

const direct = (endpoint: string) => createHostConnection({ type: "directTcp", endpoint });

test("hosts of one name are told apart by where they are, or by their ids", () => {
  const relay = createHostConnection({ type: "relay", relayEndpoint: "relay:443", daemonPublicKeyB64: "key" });
  const hosts = [
    { serverId: "1", label: "vm", connections: [relay, direct("there:443")] },
    { serverId: "2", label: "vm", connections: [relay] },
    { serverId: "3", label: "box", connections: [direct("there:443")] },
    { serverId: "4", label: "vm", connections: [direct("one:80")] },
  ];
  // Host 2 has just a relay, which is no place of its own, so its id is used; 5 is not in the list
  // at all.
  expect(["2", "3", "4", "5"].map((id) => nameHost(hosts, id))).toEqual(["vm (2)", "box", "vm (one)", "5"]);
  // Without "box", which is also at "there", the place is unique and can serve.
  expect(nameHost(hosts.toSpliced(2, 1), "1")).toBe("vm (there)");
  const places = ["attic:6767", "cellar:6767", "cellar:6768"];
  const daemons = places.map((place) => ({ serverId: place, label: "vm", connections: [direct(place)] }));
  const names = places.map((place) => nameHost(daemons, place));
  // Two daemons on "cellar" need their ports; "attic" has one and drops it.
  expect(names).toEqual(["vm (attic)", "vm (cellar:6767)", "vm (cellar:6768)"]);
});
