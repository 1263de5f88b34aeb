/** What a person can do about it. Git itself tells programs, and asks people in terminals. */
const remedies = [
  {
    says: /host key verification failed|authenticity of host/i,
    words: "This machine doesn't know the remote's server yet. Connect to it once with ssh in a terminal here.",
  },
  {
    says: /permission denied \(|passphrase|sign_and_send_pubkey|no such identity/i,
    words:
      "The remote doesn't accept this machine's key, or the key is locked. Unlock it with ssh-add in a terminal here.",
  },
  {
    says: /could not read (username|password) for 'https:\/\/([^/@]*@)?github\.com/i,
    words: "GitHub wants to know who you are. In a terminal here, run gh auth login, and then gh auth setup-git.",
  },
  {
    says: /could not read (username|password)|terminal prompts disabled|authentication failed/i,
    words: "The remote wants a name and a password. Sign in to it once with git in a terminal here.",
  },
  {
    says: /tell me who you are|no (email|name) was given|empty ident name/i,
    words:
      "Git doesn't know who commits here. Tell it once in a terminal here, with git config user.name and user.email.",
  },
  {
    says: /gpg failed to sign|failed to write commit object[^]*sign/i,
    words: "The commit could not be signed: its key is locked. Unlock it in a terminal here, or switch signing off.",
  },
  {
    says: /is already (used by worktree|checked out) at/i,
    words: "Git has a branch in one folder at a time, and this one is in use. Go on with it there.",
  },
  {
    says: /lazy fetching disabled/i,
    words:
      "Parts of this repository are yet to be fetched, and its own settings name the program for that. If you trust them, run git log --stat in a terminal here.",
  },
];

/** Nothing for what git says well enough by itself. */
export function explainFailure(output: string): string | undefined {
  const remedy = remedies.find(({ says }) => says.test(output));
  return remedy && `${remedy.words}\n\n${output}`;
}
