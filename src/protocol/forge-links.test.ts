import { expect, test } from "vitest";
import { buildBlobUrl, buildBranchTreeUrl, forgeFromRemoteUrl } from "./forge-links.ts";

test.each([
  ["git@github.com:ada/split.git", "github", "https://github.com/ada/split/blob/fix/%23 1/a b/%3F.ts#L10-L20"],
  [
    "ssh://git@ssh.github.com:443/ada/split",
    "github",
    "https://github.com/ada/split/blob/fix/%23 1/a b/%3F.ts#L10-L20",
  ],
  [
    "https://me:token@gitlab.box:8443/a/b/c.git/",
    "gitlab",
    "https://gitlab.box:8443/a/b/c/-/blob/fix/%23 1/a b/%3F.ts#L10-20",
  ],
  [
    "http://gitea.lan:3000/ada/split.git",
    "gitea",
    "http://gitea.lan:3000/ada/split/src/branch/fix/%23 1/a b/%3F.ts#L10-L20",
  ],
  [
    "git://codeberg.org/ada/split",
    "codeberg",
    "https://codeberg.org/ada/split/src/branch/fix/%23 1/a b/%3F.ts#L10-L20",
  ],
])("%s is on %s", (remoteUrl, forge, url) => {
  expect(forgeFromRemoteUrl(remoteUrl)).toBe(forge);
  const file = { forge: forgeFromRemoteUrl(remoteUrl)!, remoteUrl, branch: "fix/# 1", path: "a b/?.ts" };
  expect(buildBlobUrl({ ...file, lineStart: 10, lineEnd: 20 })).toBe(url.replaceAll(" ", "%20"));
});

test("one line, or none, is no range", () => {
  const file = { forge: "github", remoteUrl: "https://github.com/a/b", branch: "main", path: "c" } as const;
  const anchors = [{}, { lineStart: 10 }, { lineStart: 10, lineEnd: 5 }].map((lines) =>
    buildBlobUrl({ ...file, ...lines })?.slice("https://github.com/a/b/blob/main/c".length),
  );
  expect(anchors).toEqual(["", "#L10", "#L10"]);
  expect(buildBranchTreeUrl({ ...file, branch: null })).toBeNull();
});

test.each([
  "C:/work/github",
  "/srv/github.git",
  "file:///srv/github.git",
  "git@box:a/b.git",
  "javascript:github",
  "",
  null,
])("%s is on no forge's site", (remoteUrl) => expect(forgeFromRemoteUrl(remoteUrl)).toBeNull());
