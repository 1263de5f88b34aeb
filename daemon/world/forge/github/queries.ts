/**
 * What the host asks GitHub for in its query language. Values travel as variables only, never inside the text. A test
 * holds all of them to GitHub's own schema, and counts what they cost.
 *
 * `isOld` is for companies' own servers that lack the newer fields: one field that a server doesn't know fails the whole
 * query.
 */
interface Age {
  isOld: boolean;
}

/** What the checks of the last commit have come to. */
const rollup = ({ isOld }: Age, fields: string) =>
  isOld
    ? `commits(last: 1) { nodes { commit { statusCheckRollup { ${fields} } } } }`
    : `statusCheckRollup { ${fields} }`;

/** Cheap: no list inside a list. */
const found = (age: Age) => `
  number url title state isDraft updatedAt
  baseRefName headRefName headRefOid
  headRepository { nameWithOwner }
  reviewDecision mergeable mergeStateStatus
  ${rollup(age, "state")}`;

/**
 * How many requests of each branch are looked at: the forks of the repository have branches of the same name. On an old
 * server each of them costs a request inside, for its checks.
 */
const requestsOfBranch = ({ isOld }: Age) => (isOld ? 5 : 20);

/**
 * The requests of many branches in one query, in the repository and in the one that it was forked from. Their names are
 * the variables b0, b1, …
 */
export function writeBranchQuery(branches: number, age: Age): string {
  const numbers = Array.from({ length: branches }, (_, index) => index);
  const order = `first: ${requestsOfBranch(age)}, orderBy: { field: CREATED_AT, direction: DESC }`;
  const lists = numbers.map(
    (index) =>
      `b${index}: pullRequests(headRefName: $b${index}, ${order}) { pageInfo { hasNextPage } nodes { ...Found } }`,
  );
  return `
query BranchPullRequests($owner: String!, $name: String!, ${numbers.map((index) => `$b${index}: String!`).join(", ")}) {
  repository(owner: $owner, name: $name) { nameWithOwner ...Branches parent { nameWithOwner ...Branches } }
}
fragment Branches on Repository { ${lists.join("\n")} }
fragment Found on PullRequest { ${found(age)} }`;
}

const check = `
  kind: __typename
  ... on CheckRun {
    databaseId name status conclusion detailsUrl startedAt completedAt
    checkSuite { workflowRun { databaseId workflow { name } } }
  }
  ... on StatusContext { context state targetUrl createdAt }`;

/** So many requests whole, each with a page of its checks. Their variables end with their place in the list. */
export function writeStatusQuery(requests: number, age: Age): string {
  const numbers = Array.from({ length: requests }, (_, index) => index);
  const variables = numbers.map(
    (n) => `$owner${n}: String!, $name${n}: String!, $number${n}: Int!, $after${n}: String`,
  );
  const places = numbers.map((n) => {
    const page = `contexts(first: 100, after: $after${n}) { pageInfo { hasNextPage endCursor } nodes { ...Check } }`;
    return `
  r${n}: repository(owner: $owner${n}, name: $name${n}) {
    ...Rights
    pullRequest(number: $number${n}) { ...Request ${rollup(age, page)} }
  }`;
  });
  return `
query PullRequestStatus(${variables.join(", ")}) { ${places.join("")} }
fragment Rights on Repository {
  nameWithOwner
  autoMergeAllowed mergeCommitAllowed squashMergeAllowed rebaseMergeAllowed viewerDefaultMergeMethod
}
fragment Request on PullRequest {
  ${found(age)}
  autoMergeRequest { enabledAt mergeMethod enabledBy { login } }
  viewerCanEnableAutoMerge viewerCanDisableAutoMerge viewerCanMergeAsAdmin viewerCanUpdateBranch
  ${age.isOld ? "" : "isMergeQueueEnabled isInMergeQueue"}
}
fragment Check on StatusCheckRollupContext { ${check} }`;
}

/** The newest hundred of each kind. */
export const conversationQuery = `
query Conversation($owner: String!, $name: String!, $number: Int!) {
  repository(owner: $owner, name: $name) {
    pullRequest(number: $number) {
      comments(last: 100) {
        pageInfo { hasPreviousPage }
        nodes { id author { ...Author } body createdAt url isMinimized }
      }
      reviews(last: 100) {
        pageInfo { hasPreviousPage }
        nodes { id author { ...Author } body state submittedAt createdAt url }
      }
      reviewThreads(last: 100) {
        pageInfo { hasPreviousPage }
        nodes {
          id isResolved isOutdated path line startLine originalLine originalStartLine
          comments(first: 50) {
            pageInfo { hasNextPage }
            nodes { id author { ...Author } body createdAt url pullRequestReview { id } }
          }
        }
      }
    }
  }
}
fragment Author on Actor { login avatarUrl(size: 80) url }`;

const hit = `
fragment Hit on Node {
  kind: __typename
  ... on Issue {
    number title url issueState: state body updatedAt labels(first: 10) { nodes { name } }
  }
  ... on PullRequest {
    number title url requestState: state body updatedAt baseRefName headRefName
    isCrossRepository headRepositoryOwner { login }
    labels(first: 10) { nodes { name } }
  }
}`;

export const searchQuery = `
query Search($query: String!, $first: Int!) {
  search(type: ISSUE, query: $query, first: $first) { nodes { ...Hit } }
}${hit}`;

export const numberQuery = `
query FindByNumber($owner: String!, $name: String!, $number: Int!) {
  repository(owner: $owner, name: $name) { issueOrPullRequest(number: $number) { ...Hit } }
}${hit}`;

/** What a merge needs to know beforehand. */
export const writeMergeQuery = ({ isOld }: Age) => `
query BeforeMerge($owner: String!, $name: String!, $number: Int!) {
  repository(owner: $owner, name: $name) { pullRequest(number: $number) { id ${isOld ? "" : "isMergeQueueEnabled"} } }
}`;

export const enableAutoMerge = `
mutation EnableAutoMerge($input: EnablePullRequestAutoMergeInput!) {
  enablePullRequestAutoMerge(input: $input) { pullRequest { id } }
}`;

export const disableAutoMerge = `
mutation DisableAutoMerge($input: DisablePullRequestAutoMergeInput!) {
  disablePullRequestAutoMerge(input: $input) { pullRequest { id } }
}`;
