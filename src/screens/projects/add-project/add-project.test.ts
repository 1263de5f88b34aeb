import { expect, test } from "vitest";
import {
  applyAvailableAddProjectHosts,
  backAddProjectPage,
  currentAddProjectPage,
  moveAddProjectSelection,
  openAddProjectFlow,
  openGithubLocationPage,
  openNewDirectoryNamePage,
  pushAddProjectPage,
  setAddProjectActiveIndex,
  setAddProjectPageInput,
  updateAddProjectPage,
} from "./add-project-flow-state";
import type { AddProjectHost } from "./add-project-host";
import { buildCloneLocationOptions, buildManualGithubRepositoryChoices } from "./clone-choices";
import { joinDirectoryPath, parentDirectory } from "./directory-paths";
import { buildProjectPickerOptions, buildWorkingDirectorySuggestions } from "./project-picker-options";

const hostOf = (serverId: string) => ({ serverId, label: serverId, canAddProject: true }) as AddProjectHost;
const [desk, attic] = [hostOf("desk"), hostOf("attic")];

const startsOn = (hosts: AddProjectHost[], preferred?: string) =>
  currentAddProjectPage(openAddProjectFlow(hosts, preferred));

test("begins where it is clear which host is meant, also when that comes out later", () => {
  expect(startsOn([desk], "gone")).toMatchObject({ kind: "method", hostId: "desk" });
  expect(startsOn([desk, attic], "attic")).toMatchObject({ kind: "method", hostId: "attic" });
  const asking = openAddProjectFlow([desk, attic], "cellar");
  expect(currentAddProjectPage(asking).kind).toBe("host");
  const found = applyAvailableAddProjectHosts(asking, [desk, hostOf("cellar")], "cellar");
  expect(found.pages).toMatchObject([{ kind: "method", hostId: "cellar" }]);
  const searching = pushAddProjectPage(found, { kind: "directory-search", hostId: "cellar", query: "" });
  expect(applyAvailableAddProjectHosts(searching, []).pages).toBe(searching.pages);
});

test("a page comes back as it was left, and what was typed beyond it is kept", () => {
  const repository = { id: "r", nameWithOwner: "a/b", cloneUrl: "a/b", description: null };
  const search = setAddProjectPageInput(
    pushAddProjectPage(openAddProjectFlow([desk]), { kind: "github-search", hostId: "desk", query: "" }),
    "a/b",
  );
  const typed = setAddProjectActiveIndex(
    setAddProjectPageInput(openGithubLocationPage(search, "desk", repository), "~/work"),
    2,
  );
  const back = backAddProjectPage(typed)!;
  expect(currentAddProjectPage(back)).toMatchObject({ kind: "github-search", query: "a/b" });
  expect(currentAddProjectPage(openGithubLocationPage(back, "desk", repository))).toMatchObject({
    query: "~/work",
    activeIndex: 2,
  });
  const other = openGithubLocationPage(back, "desk", { ...repository, id: "other" });
  expect(currentAddProjectPage(other)).toMatchObject({ query: "", activeIndex: 0 });
  // A step that ends late speaks to the page that began it, and to no other of its kind.
  const { id } = currentAddProjectPage(typed);
  expect(currentAddProjectPage(updateAddProjectPage(other, id, { error: "Late" })).error).toBeNull();

  const named = setAddProjectPageInput(openNewDirectoryNamePage(back, "desk", "/a"), "notes");
  const again = openNewDirectoryNamePage(backAddProjectPage(named)!, "desk", "/a");
  expect(currentAddProjectPage(again)).toMatchObject({ name: "notes" });
  expect(backAddProjectPage(openAddProjectFlow([desk]))).toBeNull();
});

test.each([
  [0, [true, false, true], "next", 2],
  [0, [true, false, true], "previous", 2],
  [2, [true, false, true], "next", 0],
  [1, [false, false], "next", 0],
  [0, [], "previous", 0],
] as const)("from row %i of %j the %s is %i", (index, enabled, direction, reached) => {
  expect(moveAddProjectSelection(index, enabled, direction)).toBe(reached);
});

test("paths of every system are taken apart and put together", () => {
  const parents = { "~/dev/app/": "~/dev", "/x": "/", one: null, "C:\\app": "C:\\", "C:\\a\\b": "C:\\a" };
  expect(Object.keys(parents).map(parentDirectory)).toEqual(Object.values(parents));
  expect([
    joinDirectoryPath("/", "x"),
    joinDirectoryPath("C:\\Users\\", "x"),
    joinDirectoryPath("C:\\", "x"),
    joinDirectoryPath("C:\\a/b", "x"),
  ]).toEqual(["/x", "C:\\Users\\x", "C:\\x", "C:\\a/b/x"]);
});

test("a destination shows once, and can't be chosen where something lies", () => {
  const parents = ["~/dev", "/Users/me/dev", "~/src"];
  const options = buildCloneLocationOptions({ parents, repositoryName: "app", existingPaths: ["/home/me/dev/app/"] });
  expect(options.map(({ displayPath, disabled }) => [displayPath, disabled])).toEqual([
    ["~/dev/app", true],
    ["~/src/app", false],
  ]);
});

test("suggests what is known, then what the host finds, and first of all the path that was typed", () => {
  const paths = { recommendedPaths: ["/a/app", "/a/app "], serverPaths: ["/b/app"] };
  expect(buildWorkingDirectorySuggestions({ ...paths, query: "" })).toEqual(["/a/app"]);
  expect(buildWorkingDirectorySuggestions({ ...paths, query: "~" })).toEqual(["/a/app", "/b/app"]);
  expect(buildProjectPickerOptions({ ...paths, query: "/b/ap" })[0]).toEqual({ kind: "path", path: "/b/ap" });
  const found = { recommendedPaths: ["/a/app/sub"], serverPaths: ["/a/app"], query: "/a/app" };
  expect(buildProjectPickerOptions(found).map(({ path }) => path)).toEqual(["/a/app", "/a/app/sub"]);
});

test.each([
  ["a/b", ["a/b", "a/b"]],
  ["a/b/c", []],
  ["a b/c", []],
  ["https://me:TOKEN@github.com/a/b.git", ["a/b"]],
  ["git@example.org:team/deep/app.git", ["app"]],
  ["git@example.org:/srv/git/app.git", ["app"]],
])("%s names the repositories %j", (typed, names) => {
  expect(buildManualGithubRepositoryChoices(typed).map(({ nameWithOwner }) => nameWithOwner)).toEqual(names);
});
