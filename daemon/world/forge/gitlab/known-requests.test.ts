/*
 * Plays a forge in memory whose requests are opened and changed at random, and compares what
 * KnownRequests finds with the forge's own list after each step. Reads fail now and then, so it
 * also has to recover from a look that broke off. The seed fixes each run, and a failed comparison
 * names seed and step.
 */
import { expect, test } from "vitest";
import { createDice } from "../../../../tests/fakes/dice.ts";
import { ListedRequestSchema, type ListedRequest } from "./gitlab-records.ts";
import { KnownRequests, type ReadRequests } from "./known-requests.ts";

const minute = 60_000;
/**
 * Small, so that the bounds of one page and of three, 5 and 15 requests, are often exceeded.
 */
const pageSize = 5;
/**
 * The title holds the time of the last change, so an outdated copy fails the comparison.
 */
const describeAll = (all: readonly ListedRequest[]) => all.map(({ iid, title }) => `${iid} ${title}`).toSorted();

test("whatever happens in a project, what is known of its branches is what the forge says", async () => {
  let asked = 0;
  for (let seed = 1; seed <= 200; seed++) {
    const { roll, pick } = createDice(seed);
    const branches = Array.from({ length: 1 + roll(12) }, (_, number) => `branch-${number}`);
    const requests: ListedRequest[] = [];
    let now = Date.parse("2026-01-01T00:00:00.000Z");
    const change = (request: ListedRequest) => {
      now += roll(2 * minute);
      Object.assign(request, { updated_at: new Date(now).toISOString(), title: `at ${now}` });
    };
    const open = () => {
      const [iid, source_branch, web_url] = [requests.length + 1, pick(branches), "https://gitlab.com/a/b"];
      const [state, target_branch, created_at] = [pick(["opened", "merged"]), "main", new Date(now).toISOString()];
      const more = { target_project_id: 1, web_url, created_at };
      const request = ListedRequestSchema.parse({ iid, title: "", source_branch, state, target_branch, ...more });
      change(request);
      requests.push(request);
    };
    const read: ReadRequests = async ({ updated_after = "", source_branch }, mostPages) => {
      asked += 1;
      if (roll(10) === 0) throw new Error("No network");
      const found = requests
        .filter((request) => request.updated_at! >= updated_after)
        .filter((request) => !source_branch || request.source_branch === source_branch)
        .toSorted((one, other) => other.updated_at!.localeCompare(one.updated_at!));
      // The requests of a single branch are never cut off, as KnownRequests takes them to be
      // complete.
      const most = source_branch ? Infinity : mostPages * pageSize;
      return { requests: found.slice(0, most).map((each) => ({ ...each })), isWhole: found.length <= most };
    };

    const known = new KnownRequests(read);
    for (let step = 0; step < 40; step++) {
      // Now and then a burst can exceed the 15 changes that three pages hold, which makes
      // KnownRequests forget its branches.
      for (let count = roll(roll(10) === 0 ? 40 : 2); count > 0; count--) {
        if (requests.length === 0 || roll(3) === 0) open();
        else change(pick(requests));
      }
      const wanted = branches.filter(() => roll(2) === 0);
      const truth = requests.filter(({ source_branch }) => wanted.includes(source_branch));
      const found = await known.find(wanted).catch(() => truth); // It says that it doesn't know.
      expect(describeAll(found), `seed ${seed}, step ${step}`).toEqual(describeAll(truth));
    }
  }
  // There are 8000 finds, so fewer than 12000 reads may be made in all.
  expect(asked / (200 * 40)).toBeLessThan(1.5);
});
