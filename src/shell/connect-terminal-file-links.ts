import { classifyForResolution, fetchDaemonResolution } from "@/agent/messages/links/resolve-file-link";
import { terminalFileLinks } from "@/terminal/links/terminal-file-links";

/** Terminals recognise the names of files as conversations do. */
terminalFileLinks.connect(async ({ text, cwd: workspaceRoot, client }) => {
  const link = classifyForResolution({ href: text, text, sourceType: "inline-code" }, { workspaceRoot });
  // A terminal opens files alone; a path that ends like this is a folder's.
  if (link.kind === "resolved")
    return link.value.kind === "file" && !link.value.target.path.endsWith("/") ? link.value.target : null;
  if (!client) return null;
  const { ambiguousQuery, token, target } = link;
  const getDirectorySuggestions = client.getDirectorySuggestions.bind(client);
  return fetchDaemonResolution({ ambiguousQuery, token, target, workspaceRoot, getDirectorySuggestions });
});
