import { tmpdir } from "node:os";
import { expect, test } from "vitest";
import { GitStarter } from "./git-starter.ts";

test("git runs before its starter is there, in it, and after that was killed", async () => {
  const starter = new GitStarter();
  const run = (command: string) =>
    starter.run({
      cwd: tmpdir(),
      args: ["-c", `alias.run=!${command}`, "run"],
      env: process.env,
      input: undefined,
      maxBuffer: 1000,
      encoding: "utf8",
    });
  const findStarter = async () => Number((await run("ps -o ppid= -p $PPID")).stdout);
  expect(await findStarter()).toBe(process.pid);
  await expect.poll(findStarter).not.toBe(process.pid);

  expect(await run("echo no >&2; exit 3")).toMatchObject({ stderr: "no\n", failure: { code: 3 } });
  expect(await run("seq 1000")).toMatchObject({ failure: { code: "ERR_CHILD_PROCESS_STDIO_MAXBUFFER" } });

  const pid = await findStarter();
  const cutOff = run("sleep 1");
  process.kill(pid);
  expect(await cutOff).toMatchObject({ failure: { message: "git was ended before it was done." } });
  expect(await findStarter()).toBe(process.pid);
});
