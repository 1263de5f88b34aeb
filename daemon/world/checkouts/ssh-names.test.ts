import { mkdtemp, rm, writeFile } from "node:fs/promises";
import { delimiter, join } from "node:path";
import { tmpdir } from "node:os";
import { afterAll, beforeAll, expect, test, vi } from "vitest";
import { withForgesName } from "./ssh-names.ts";

let folder: string;
beforeAll(async () => {
  folder = await mkdtemp(join(tmpdir(), "ruvak-ssh-"));
  const hosts = "github.com-work) host=github.com;; play) host=gitlab.example.org;; code.example.org) host=10.0.0.5;;";
  const program = `#!/bin/sh\nhost=$2\ncase "$2" in ${hosts} esac\nprintf 'user git\\nhostname %s\\nport 22\\n' "$host"\n`;
  await writeFile(join(folder, "ssh"), program, { mode: 0o755 });
  vi.stubEnv("PATH", folder + delimiter + process.env["PATH"]);
});
afterAll(async () => {
  vi.unstubAllEnvs();
  await rm(folder, { recursive: true });
});

test.each([
  ["git@github.com-work:mara/supper.git", "git@github.com:mara/supper.git"],
  ["ssh://play@play:22/mara/play", "ssh://play@gitlab.example.org:22/mara/play"],
  // A mere address says less than the name that the person is signed in to.
  ["git@code.example.org:mara/supper.git", "git@code.example.org:mara/supper.git"],
  ["https://github.com-work/mara/supper", "https://github.com-work/mara/supper"],
  ["/srv/play", "/srv/play"],
])("a forge that SSH knows by another name is found: %s", async (written, found) =>
  expect(await withForgesName(written)).toBe(found),
);
