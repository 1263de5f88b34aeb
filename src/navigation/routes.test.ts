/*
 * Pins down the text forms that routes take, and that reading one gives back what went into it.
 * Ids go through a builder and back through its parser, sometimes after an extra decoding like the
 * router's. The other tests fix what counts as no match, which search parameters may be dropped,
 * and where notification data of any shape leads.
 */
import { expect, test } from "vitest";
import { buildNewWorkspaceRoute } from "./app-routes";
import {
  buildHostWorkspaceOpenRoute,
  buildHostWorkspaceRoute,
  parseHostWorkspaceRouteFromPathname,
  parseServerIdFromPathname,
  stripHostWorkspaceRouteEchoSearch,
} from "./host-routes";
import { buildNotificationRoute } from "./notification-target";
import { decodeWorkspaceIdFromPathSegment, encodeFilePathForPathSegment } from "./path-segment";
import {
  buildProjectSettingsRoute,
  isSettingsSectionSlug,
  normalizeHostSectionSlug,
  normalizeProjectSettingsRouteId,
} from "./settings-routes";
import { parseWorkspaceOpenIntent } from "./workspace-open-intent";

/**
 * Each id holds something that a path or a decoder could take for its own: slashes, "..", "?",
 * "#", a percent escape, or "~41", which would come back as "A" if the tilde were not itself
 * written as "~7e".
 */
const awkwardIds = ["wks_1", "/home/ä b/100%", "a~41.b", "..", "%2F", "x?y#z"];

test.each(awkwardIds)("an address gives back the id %j, however often the router decodes it", (id) => {
  const route = buildHostWorkspaceRoute("server 1", id);
  const expected = { serverId: "server 1", workspaceId: id };
  expect(parseHostWorkspaceRouteFromPathname(route)).toEqual(expected);
  // The decoded route has lost its percent signs, but the workspace's segment has none to lose, so
  // both forms must parse alike.
  expect(parseHostWorkspaceRouteFromPathname(decodeURIComponent(route))).toEqual(expected);

  // The pieces after "/settings/hosts/" are the server, "projects" and the project; the middle one
  // is skipped.
  const [server, , project] = buildProjectSettingsRoute(id, id).split("/").slice(3);
  expect([server, project].map(normalizeProjectSettingsRouteId)).toEqual([id, id]);
});

test("what names no workspace, section or tab is none", () => {
  for (const pathname of ["/", "/settings", "/h/s", "/h/s/agent/a", "/h/s/workspace/a%20b"])
    expect(parseHostWorkspaceRouteFromPathname(pathname)).toBeNull();
  // "50%" is no valid escape, so the text is kept as it stands instead of failing.
  expect(["/h/a%20b/agent/x", "/h/50%", "/new"].map(parseServerIdFromPathname)).toEqual(["a b", "50%", null]);
  // "~ff" has the right form, but the byte FF is not UTF-8, so decoding throws and null comes
  // back.
  expect(["", "~ff", "a/b"].map(decodeWorkspaceIdFromPathSegment)).toEqual([null, null, null]);
  expect(encodeFilePathForPathSegment("half \ud83d")).toBe("half~20~EF~BF~BD");
  // "constructor" is inherited by plain objects, so a lookup by key would wrongly find it.
  expect(["about", "constructor"].map(isSettingsSectionSlug)).toEqual([true, false]);
  expect(["usage", "constructor"].map(normalizeHostSectionSlug)).toEqual(["usage", null]);
  for (const text of ["", "agent", "agent:", "constructor:a"]) expect(parseWorkspaceOpenIntent(text)).toBeNull();
  // Only the first colon separates the kind; later ones belong to the path.
  expect(parseWorkspaceOpenIntent("file:C:/a:b")).toEqual({ kind: "file", path: "C:/a:b" });
});

test("only what repeats the address leaves its search", () => {
  const route = buildHostWorkspaceOpenRoute("s", "/a", "agent:1");
  // "~2Fa" is "/a" as the path writes it, so it counts as a repeat, while "open" and the hash
  // stay.
  expect(stripHostWorkspaceRouteEchoSearch(`${route}&serverId=s&workspaceId=~2Fa#end`)).toBe(`${route}#end`);
  expect(stripHostWorkspaceRouteEchoSearch("/h/s/workspace/a?serverId=s")).toBe("/h/s/workspace/a");
  for (const other of [`${route}&serverId=other`, "/new?serverId=s", "/h/s"])
    expect(stripHostWorkspaceRouteEchoSearch(other)).toBe(other);
});

test("a new workspace's address says only what is known", () => {
  expect(buildNewWorkspaceRoute()).toBe("/new");
  expect(buildNewWorkspaceRoute({ serverId: "s" })).toBe("/new?serverId=s");
  expect(buildNewWorkspaceRoute({ serverId: "s", sourceDirectory: "/a&b" })).toBe("/new?serverId=s&dir=%2Fa%26b");
});

// Without a server id nothing else counts, blank text and numbers are read as missing, and a
// workspace with an agent wins over the agent's own page.
test.each([
  [undefined, "/"],
  [{ agentId: "a" }, "/"],
  [{ serverId: " ", workspaceId: "w" }, "/"],
  [{ serverId: "//evil.example", agentId: 1 }, "/h/%2F%2Fevil.example"],
  [{ serverId: "s", agentId: "a" }, "/h/s/agent/a"],
  [{ serverId: "s", workspaceId: "w" }, "/h/s/workspace/w"],
  [{ serverId: "s", workspaceId: "w", agentId: "a" }, "/h/s/workspace/w?open=agent%3Aa"],
])("a notification with %j leads to %s", (data, route) => expect(buildNotificationRoute(data)).toBe(route));
