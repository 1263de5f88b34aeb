import { FORGE_IDS, type ForgeId } from "@/protocol/forge";
import { FORGE_BRAND_LABELS } from "@/protocol/forge-links";

/** What a forge calls itself and its things. */
export interface ForgePresentation {
  brandLabel: string;
  /** Before the number of a change request, and of an issue. */
  numberPrefix: string;
  issueNumberPrefix: string;
  /** In a sentence, and in short. */
  changeRequestNoun: string;
  changeRequestAbbrev: string;
  /** Chooses among the texts that name change requests. */
  changeRequestContext: "mr" | undefined;
  /** For `ForgeBrandIcon`. */
  icon: ForgeId;
  /** The program with which a host asks the forge. */
  signInCli: string;
}

const pullRequests = {
  numberPrefix: "#",
  issueNumberPrefix: "#",
  changeRequestNoun: "pull request",
  changeRequestAbbrev: "PR",
  changeRequestContext: undefined,
};
const mergeRequests = {
  numberPrefix: "!",
  issueNumberPrefix: "#",
  changeRequestNoun: "merge request",
  changeRequestAbbrev: "MR",
  changeRequestContext: "mr" as const,
};
const programs: Record<ForgeId, string> = {
  github: "gh",
  gitlab: "glab",
  gitea: "tea",
  forgejo: "tea",
  codeberg: "tea",
};

const presentations = new Map(
  FORGE_IDS.map((icon): [ForgeId, ForgePresentation] => [
    icon,
    {
      ...(icon === "gitlab" ? mergeRequests : pullRequests),
      brandLabel: FORGE_BRAND_LABELS[icon],
      icon,
      signInCli: programs[icon],
    },
  ]),
);

export function getForgePresentation(forge: ForgeId): ForgePresentation {
  return presentations.get(forge)!;
}

/**
 * What a person runs on the host so that it may ask the forge. People paste it into a shell, and the name of the site
 * comes from a repository's settings: one with other signs in it than names have is left out.
 */
export function buildForgeSignInCommand(forge: ForgeId, host: string | null): string {
  const site = host !== null && /^[a-z\d.][a-z\d.-]*(:\d+)?$/i.test(host) ? host : undefined;
  const program = programs[forge];
  if (program === "tea") return site ? `tea login add --url https://${site}` : "tea login add";
  return site ? `${program} auth login --hostname ${site}` : `${program} auth login`;
}
