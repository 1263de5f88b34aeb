/** By command: the options that take the next argument as their value. */
const VALUE_FLAGS_BY_COMMAND = new Map(
  Object.entries({
    claude: `--add-dir --agent --agents --allowed-tools --allowedTools --append-system-prompt --betas --debug-file
      --disallowed-tools --disallowedTools --effort --fallback-model --file --input-format --json-schema --max-budget-usd
      --mcp-config --model --name --output-format --permission-mode --plugin-dir --plugin-url
      --remote-control-session-name-prefix --settings --system-prompt --system-prompt-file --tools -n`,
    codex: `--add-dir --ask-for-approval --cd --config --disable --enable --image --local-provider --model --profile
      --remote --remote-auth-token-env --sandbox -C -a -c -i -m -p -s`,
    opencode: `--agent --cors --hostname --log-level --mdns-domain --model --port --prompt --replay-limit --session -m -s`,
    pi: `--api-key --append-system-prompt --exclude-tools --export --extension --fork --mode --model --models --name
      --prompt-template --provider --session --session-dir --session-id --skill --system-prompt --theme --thinking --tools
      -e -n -t -xt`,
  }).map(([command, flags]) => [command, new Set(flags.split(/\s+/))] as const),
);

/** "C:\tools\Codex.exe" is "codex". */
export function getCommandBaseName(command: string): string {
  // Whichever slash comes last counts, on any platform. Without one both searches give -1, the cut
  // starts at 0 and the name stays whole.
  const name = command.slice(Math.max(command.lastIndexOf("/"), command.lastIndexOf("\\")) + 1).toLowerCase();
  // The search starts at 1 so that a leading dot stays: ".tool.sh" becomes ".tool", not an empty
  // name.
  const dot = name.indexOf(".", 1);
  return dot < 0 ? name : name.slice(0, dot);
}

/** Whether the arguments hold one that is neither an option nor the value of one. */
export function hasPositionalArg(baseName: string, args: readonly string[]): boolean {
  // An unknown command has no set, so none of its options takes a value: "--model x" holds a
  // positional argument there, but not for "codex".
  const valueFlags = VALUE_FLAGS_BY_COMMAND.get(baseName);
  let isValue = false;
  for (const arg of args) {
    // A value is passed over whatever it looks like, even with a dash in front. "--model=x" is not
    // in the set, so the argument after it is judged by itself.
    if (isValue) isValue = false;
    else if (arg === "--" || !arg.startsWith("-")) return true;
    else isValue = valueFlags?.has(arg) ?? false;
  }
  return false;
}
