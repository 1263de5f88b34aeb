import { mkdtemp, rm, symlink, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, test } from "vitest";
import { Projects } from "./projects.ts";
import { findProjectIcon, readUploadedIcon } from "./project-icon.ts";

test("a project's icon has the revision of its file, and is no file from elsewhere", async () => {
  const folder = await mkdtemp(join(tmpdir(), "icon-"));
  const home = await mkdtemp(join(tmpdir(), "home-"));
  await writeFile(join(home, "secret"), "secret");
  await symlink(join(home, "secret"), join(folder, "icon.png"));
  expect(await findProjectIcon(folder)).toBeNull();

  const projects = await Projects.open(home);
  const { id } = await projects.add(folder);
  const getRevision = () => projects.directory.get(id)?.projectIconRevision;
  const revisions = [getRevision()];
  for (const drawing of ["<svg/>", "<svg></svg>"]) {
    await writeFile(join(folder, "logo.svg"), drawing);
    await projects.lookForIcon(id);
    revisions.push(getRevision());
  }
  expect(new Set(revisions).size).toBe(3);
  expect(revisions[0]).toBe("none");
  const seen = projects.directory.sync().sync.headSeq;
  await projects.lookForIcon(id);
  expect(projects.directory.sync().sync.headSeq).toBe(seen);
  await Promise.all([folder, home].map((each) => rm(each, { recursive: true })));
});

const upload = (bytes: string) => readUploadedIcon(Buffer.from(bytes, "latin1").toString("base64")).mimeType;

test("an uploaded icon is what its bytes say", () => {
  expect(upload("\0\0\x01\0\x01\0\x10\x10")).toBe("image/x-icon");
  expect(upload("\x89PNG\r\n")).toBe("image/png");
  expect(() => upload("<!doctype html>")).toThrow("has to be");
});
