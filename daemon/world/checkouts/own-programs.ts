/**
 * Settings by which a repository can name a program that git starts to reach its remote. Opening a folder must not be
 * enough to run it.
 */
export const ownProgram =
  /^(core\.(sshcommand|gitproxy|askpass)|credential\.|http\.|protocol\.|include|remote\..*\.(uploadpack|vcs|proxy))/i;

/** Git's other ways to a remote can start programs too. */
export const usualWays = { GIT_ALLOW_PROTOCOL: "https:http:ssh:git:file" };
