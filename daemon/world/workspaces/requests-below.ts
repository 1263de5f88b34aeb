import { findRef } from "../checkouts/branches.ts";
import { findMainBranch } from "../checkouts/find-base.ts";
import { git } from "../checkouts/git.ts";
import { placeRequest } from "../forge/choose-request.ts";

/**
 * Those of the change requests on which a branch or commit builds. What the remote's own branches or the main one have as
 * well is no request's any more.
 */
export async function findRequestsBelow(root: string, name: string, numbers: readonly number[]): Promise<number[]> {
  const main = await findMainBranch(root);
  const known = ["--not", "--remotes=origin", ...(main ? [main] : [])];
  // Without such a branch or commit git fails, and says so itself where that matters.
  const news = await git(root, ["rev-list", "--topo-order", "--reverse", await findRef(root, name), ...known]).catch(
    () => "",
  );
  const [first] = news.split("\n");
  if (!first) return [];
  const places = numbers.map(placeRequest);
  const found = (await git(root, ["for-each-ref", "--format=%(refname)", "--contains", first, ...places])).split("\n");
  return numbers.filter((number) => found.includes(placeRequest(number)));
}
