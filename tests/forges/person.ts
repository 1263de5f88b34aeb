import { appendFile, mkdir, writeFile } from "node:fs/promises";
import { dirname, join } from "node:path";
import { git } from "../../daemon/world/checkouts/git.ts";

/** Somebody with a checkout of their own, who pushes what the others then find on the forge. */
export class Person {
  readonly folder: string;

  constructor(folder: string) {
    this.folder = folder;
  }

  /** `repository` is where git finds it. `address` is what the checkout calls it, as forges are known by that. */
  static async clone(repository: string, folder: string, address = repository): Promise<Person> {
    const person = new Person(folder);
    await mkdir(folder, { recursive: true });
    await person.run("init", "--quiet", "--initial-branch", "main");
    const name = folder.split("/").at(-1)!;
    await appendFile(
      join(folder, ".git/config"),
      `[user]
	name = ${name}
	email = ${name}@example.org
[commit]
	gpgSign = false
[url ${JSON.stringify(repository)}]
	insteadOf = ${address}
[remote "origin"]
	url = ${address}
	fetch = +refs/heads/*:refs/remotes/origin/*
`,
    );
    await person.run("fetch", "--quiet");
    if (await person.run("branch", "--remotes", "--list", "origin/main"))
      await person.run("checkout", "--quiet", "main");
    return person;
  }

  async run(...args: string[]): Promise<string> {
    return (await git(this.folder, args)).trim();
  }

  /** Commits what the file is to hold, on this branch, which is made if need be, and gives the commit. */
  async commit(branch: string, path: string, text: string): Promise<string> {
    if ((await this.run("branch", "--show-current")) !== branch) {
      const isThere = await this.run("branch", "--list", branch);
      await this.run("checkout", "--quiet", ...(isThere ? [] : ["-b"]), branch);
    }
    await mkdir(dirname(join(this.folder, path)), { recursive: true });
    await writeFile(join(this.folder, path), text);
    await this.run("add", ".");
    await this.run("commit", "--quiet", "--message", `${path} on ${branch}`);
    return this.run("rev-parse", "HEAD");
  }

  async push(branch: string, ...options: string[]): Promise<void> {
    await this.run("push", "--quiet", "--set-upstream", ...options, "origin", branch);
  }
}
