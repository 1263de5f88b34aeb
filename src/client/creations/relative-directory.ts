/** The way from a directory down to an agent's directory in it: nothing, or a path that begins with a slash. */
export function relativeDirectory(agentDirectory: string, sourceDirectory: string): string {
  const [agent, source] = [agentDirectory, sourceDirectory].map((path) =>
    path.replaceAll("\\", "/").replace(/\/+$/, ""),
  ) as [string, string];
  const climbs = [agent, source].some((path) => path.split("/").includes(".."));
  if (climbs || !`${agent}/`.startsWith(`${source}/`)) {
    throw new Error("Agent directory must be inside the workspace source");
  }
  return agent.slice(source.length);
}
