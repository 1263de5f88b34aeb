import { CLIENT_SLASH_COMMANDS, type ClientSlashCommand } from "../autocomplete/slash-commands";

/**
 * The app's own command that a message consists of. Other words by which it is found don't run it: agents may know those
 * themselves. Nor does it run while something is attached, which would be lost.
 */
export function resolveClientSlashCommand({
  text,
  hasAttachments,
}: {
  text: string;
  hasAttachments: boolean;
}): ClientSlashCommand | undefined {
  if (hasAttachments) return undefined;
  return CLIENT_SLASH_COMMANDS.find(({ name }) => text.trim() === `/${name}`);
}
