import type { ForgeModule } from "./forge-module.ts";
import { GiteaModule } from "./gitea/gitea-module.ts";
import { GitHubModule } from "./github/github-module.ts";
import { GitLabModule } from "./gitlab/gitlab-module.ts";

/** Each language of a forge once, in the order in which they are asked who is signed in at a site. */
export function openForgeModules(folder: string): ForgeModule[] {
  return [new GitHubModule(folder), new GitLabModule(folder), new GiteaModule(folder)];
}
