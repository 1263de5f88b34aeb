/*
 * Lists the agents that can be added to a host, with the command that starts each, and joins in
 * their icons. The rows are written by hand with the command as one string, and a single pass at
 * import splits that string and looks up the icon by `id`, so consumers see finished entries and
 * never the rows. The pass keeps the order and sorts nothing, so a new row is shown where it is
 * written. That order follows neither id nor title strictly: "kiro" stands before "kimi", and
 * "Gemini CLI" before "Gajae Code".
 */
import { ACP_PROVIDER_ICON_SVGS } from "./provider-icon-svgs";

/** An agent that speaks the Agent Client Protocol, and how a host starts it. */
export interface AcpProviderCatalogEntry {
  /** Under which it is added to a host. */
  id: string;
  /**
   * For display, and free to differ from the id, as with "gjc" and "Gajae Code". Nothing here is
   * looked up by it, so it can be reworded without harm to the icon, whereas a changed `id` also
   * needs its key in the icon map changed.
   */
  title: string;
  /**
   * One plain sentence with its full stop in every row. It is copied into the catalog as it
   * stands, with no shortening or translation on the way, so its length is what a list has to find
   * room for.
   */
  description: string;
  /** The one that the command was written for; "manual" for whatever the person has installed. */
  version: string;
  /** Where its makers say how to install it. */
  installLink: string;
  /**
   * The program first, then one item for each argument: "kilo acp" becomes ["kilo", "acp"], and a
   * command of one word, such as "sigit", an array of one. Rows that start through `npx` or `uvx`
   * repeat the `version` inside the package name, after "@" or "==", so both places must change
   * together; otherwise the entry would show one version and start another. The remaining rows
   * name a program without a version, and so run whichever one is installed.
   */
  command: readonly string[];
  /**
   * Extra environment variables for the agent's process; most rows need none, and then the
   * property is missing rather than an empty object. Values are strings even where they read as
   * switches, because an environment holds nothing else: "false" is a text of five letters and not
   * a boolean. The catalog entry shares this object with its row, since the spread copies only the
   * reference, so it must not be changed in place.
   */
  env?: Readonly<Record<string, string>>;
  /**
   * Only the "factory-droid" row sets this, to say that MCP servers are not supported. When
   * `params` is given the flag is required, but most entries have no `params` at all. A reader
   * must therefore tell a missing value from false: a bare truth test on
   * `params?.supportsMcpServers` would treat every other agent as lacking support too.
   */
  params?: { supportsMcpServers: boolean };
  /**
   * Null when the icon map has no entry for the id, since the lookup's undefined is turned into
   * null. The property is thus present on every entry, and whoever draws the list must have
   * something to show in its place. A misspelt id gives no error, just an entry without its icon.
   */
  iconSvg: string | null;
}

/** The protocol's own list, for agents whose page may move. */
const agentList = "https://agentclientprotocol.com/get-started/agents";

/**
 * The form in which an entry is written down. It is derived from the entry type, so a field added
 * there is asked for in the rows too, unless it is optional. `iconSvg` is left out because it is
 * looked up later, and `command` becomes a single string. That string is cut at every single space
 * with no regard for quotes, so "a  b" with two spaces would yield an empty argument in the
 * middle, and a quoted path with a blank would fall apart.
 */
type Row = Omit<AcpProviderCatalogEntry, "iconSvg" | "command"> & { command: string };

/** No part of a command holds a blank. */
const rows: readonly Row[] = [
  {
    id: "agoragentic-acp",
    title: "Agoragentic",
    description: "Finds and calls services that other agents offer on a marketplace.",
    version: "1.3.6",
    installLink: "https://agoragentic.com",
    command: "npx -y agoragentic-mcp@1.3.6 --acp",
  },
  {
    id: "amp-acp",
    title: "Amp",
    description: "Sourcegraph's coding agent, by way of an adapter.",
    version: "0.7.0",
    installLink: "https://ampcode.com",
    command: "amp-acp",
  },
  {
    id: "auggie",
    title: "Auggie CLI",
    description: "Augment Code's agent, which knows large code bases by its context engine.",
    version: "0.33.0",
    installLink: "https://docs.augmentcode.com/cli/overview",
    command: "npx -y @augmentcode/auggie@0.33.0 --acp",
    env: { AUGMENT_DISABLE_AUTO_UPDATE: "1" },
  },
  {
    id: "autohand",
    title: "Autohand Code",
    description: "Autohand AI's coding agent for the terminal.",
    version: "0.2.1",
    installLink: "https://autohand.ai",
    command: "npx -y @autohandai/autohand-acp@0.2.1",
  },
  {
    id: "cline",
    title: "Cline",
    description: "An open-source coding agent that edits files, runs commands and asks before it does.",
    version: "3.0.46",
    installLink: "https://cline.bot",
    command: "npx -y cline@3.0.46 --acp",
  },
  {
    id: "codebuddy-code",
    title: "Codebuddy Code",
    description: "Tencent Cloud's coding agent.",
    version: "manual",
    installLink: "https://www.codebuddy.ai/cli",
    command: "codebuddy --acp",
  },
  {
    id: "codewhale",
    title: "CodeWhale",
    description: "A coding agent for the terminal.",
    version: "0.8.55",
    installLink: agentList,
    command: "codewhale serve --acp",
  },
  {
    id: "cortex-code",
    title: "Cortex Code",
    description: "Snowflake's coding agent, at home in data and what is built on it.",
    version: "1.0.73",
    installLink: "https://docs.snowflake.com/en/user-guide/cortex-code/cortex-code",
    command: "cortex acp serve",
  },
  {
    id: "corust-agent",
    title: "Corust Agent",
    description: "A coding agent for Rust projects.",
    version: "0.5.1",
    installLink: agentList,
    command: "corust-agent-acp",
  },
  {
    id: "crow-cli",
    title: "crow-cli",
    description: "A small coding agent that was made for the Agent Client Protocol from the start.",
    version: "0.1.23",
    installLink: agentList,
    command: "crow-cli acp",
  },
  {
    id: "cursor",
    title: "Cursor",
    description: "The agent of the Cursor editor, without the editor.",
    version: "2026.03.30",
    installLink: "https://cursor.com/cli",
    command: "cursor-agent acp",
  },
  {
    id: "deepagents",
    title: "DeepAgents",
    description: "LangChain's agent for long tasks: it plans, and hands parts of the work to others.",
    version: "0.1.20",
    installLink: "https://docs.langchain.com/oss/javascript/deepagents/overview",
    command: "npx -y deepagents-acp@0.1.20",
  },
  {
    id: "devin",
    title: "Devin CLI",
    description: "Cognition's software engineer, on your own machine.",
    version: "manual",
    installLink: "https://devin.ai",
    command: "devin acp",
  },
  {
    id: "dimcode",
    title: "DimCode",
    description: "A coding agent that works with the models of many providers.",
    version: "0.2.36",
    installLink: agentList,
    command: "npx -y dimcode@0.2.36 acp",
  },
  {
    id: "dirac",
    title: "Dirac",
    description: "An open-source coding agent that is sparing with its model's context.",
    version: "0.4.22",
    installLink: agentList,
    command: "npx -y dirac-cli@0.4.22 --acp",
  },
  {
    id: "factory-droid",
    title: "Factory Droid",
    description: "Factory's coding agent.",
    version: "0.179.0",
    installLink: "https://factory.ai",
    command: "npx -y droid@0.179.0 exec --output-format acp-daemon",
    env: { DROID_DISABLE_AUTO_UPDATE: "true", FACTORY_DROID_AUTO_UPDATE_ENABLED: "false" },
    params: { supportsMcpServers: false },
  },
  {
    id: "fast-agent",
    title: "fast-agent",
    description: "Builds agents and workflows from short definitions, with the models of many providers.",
    version: "0.9.22",
    installLink: "https://fast-agent.ai",
    command: "uvx --from fast-agent-acp==0.9.22 fast-agent-acp -x",
  },
  {
    id: "gemini",
    title: "Gemini CLI",
    description: "Google's open-source agent for the terminal.",
    version: "0.52.0",
    installLink: "https://github.com/google-gemini/gemini-cli",
    command: "npx -y @google/gemini-cli@0.52.0 --acp",
  },
  {
    id: "gjc",
    title: "Gajae Code",
    description: "A coding agent for the terminal.",
    version: "manual",
    installLink: agentList,
    command: "gjc acp",
    env: { GJC_ACP_PERMISSION_MODE: "prompt" },
  },
  {
    id: "glm-acp-agent",
    title: "GLM Agent",
    description: "A coding agent on the GLM models of Z.ai.",
    version: "1.3.0",
    installLink: agentList,
    command: "npx -y glm-acp-agent@1.3.0",
  },
  {
    id: "goose",
    title: "goose",
    description: "An open-source agent that can be extended, and runs with any model.",
    version: "1.33.1",
    installLink: "https://block.github.io/goose",
    command: "goose acp",
  },
  {
    id: "grok",
    title: "Grok",
    description: "The coding agent of xAI.",
    version: "0.2.11",
    installLink: "https://x.ai",
    command: "grok agent stdio",
  },
  {
    id: "hermes",
    title: "Hermes",
    description: "An open-source agent of Nous Research that remembers and learns skills.",
    version: "manual",
    installLink: "https://github.com/NousResearch/hermes-agent",
    command: "hermes acp",
  },
  {
    id: "junie",
    title: "Junie",
    description: "The coding agent of JetBrains.",
    version: "1468.30.0",
    installLink: "https://www.jetbrains.com/junie",
    command: "junie --acp true",
  },
  {
    id: "kilo",
    title: "Kilo",
    description: "An open-source coding agent with modes for planning, writing and finding faults.",
    version: "7.2.40",
    installLink: "https://kilo.ai",
    command: "kilo acp",
  },
  {
    id: "kiro",
    title: "Kiro CLI",
    description: "The agent of AWS that works from specifications.",
    version: "manual",
    installLink: "https://kiro.dev/cli",
    command: "kiro-cli acp",
  },
  {
    id: "kimi",
    title: "Kimi Code CLI",
    description: "Moonshot AI's coding agent.",
    version: "0.11.0",
    installLink: "https://github.com/MoonshotAI/kimi-cli",
    command: "kimi acp",
  },
  {
    id: "minimax-code",
    title: "MiniMax Code",
    description: "The coding agent of MiniMax, on the company's own models.",
    version: "0.1.2",
    installLink: "https://www.minimax.io",
    command: "npx -y @minimax-ai/code@0.1.2 acp",
  },
  {
    id: "minion-code",
    title: "Minion Code",
    description: "A coding agent in Python, built on the Minion framework.",
    version: "0.1.44",
    installLink: agentList,
    command: "uvx --from minion-code==0.1.44 minion-code acp",
  },
  {
    id: "mistral-vibe",
    title: "Mistral Vibe",
    description: "Mistral's open-source coding agent.",
    version: "2.9.3",
    installLink: "https://github.com/mistralai/mistral-vibe",
    command: "vibe-acp",
  },
  {
    id: "nova",
    title: "Nova",
    description: "Compass AI's agent for building software.",
    version: "1.1.29",
    installLink: agentList,
    command: "npx -y @compass-ai/nova@1.1.29 acp",
  },
  {
    id: "poolside",
    title: "Poolside",
    description: "Poolside's coding agent, on the company's own models.",
    version: "1.0.0",
    installLink: "https://poolside.ai",
    command: "pool acp",
  },
  {
    id: "qoder",
    title: "Qoder CLI",
    description: "The agent of the Qoder editor, for the terminal.",
    version: "1.1.4",
    installLink: "https://qoder.com/cli",
    command: "npx -y @qoder-ai/qodercli@1.1.4 --acp",
  },
  {
    id: "qwen-code",
    title: "Qwen Code",
    description: "Alibaba's open-source coding agent, at its best with the Qwen models.",
    version: "0.20.1",
    installLink: "https://github.com/QwenLM/qwen-code",
    command: "npx -y @qwen-code/qwen-code@0.20.1 --acp --experimental-skills",
  },
  {
    id: "sigit",
    title: "siGit Code",
    description: "A coding agent that can run its model on your own machine.",
    version: "1.0.3",
    installLink: agentList,
    command: "sigit",
  },
  {
    id: "stakpak",
    title: "Stakpak",
    description: "An open-source agent for operations: servers, containers and what runs in them.",
    version: "0.3.80",
    installLink: "https://github.com/stakpak/agent",
    command: "stakpak acp",
  },
  {
    id: "traecli",
    title: "TRAE CLI",
    description: "The agent of the TRAE editor, for the terminal.",
    version: "manual",
    installLink: "https://www.trae.ai",
    command: "traecli acp serve",
  },
  {
    id: "vtcode",
    title: "VT Code",
    description: "An open-source coding agent in Rust that reads code by its syntax.",
    version: "0.96.14",
    installLink: "https://github.com/vinhnx/vtcode",
    command: "vtcode acp",
    env: { VT_ACP_ENABLED: "1", VT_ACP_ZED_ENABLED: "1" },
  },
];

/** In the order in which lists show them. Import it only where it is shown, and late: it is of no use elsewhere. */
export const ACP_PROVIDER_CATALOG: readonly AcpProviderCatalogEntry[] = rows.map(({ command, ...row }) => ({
  ...row,
  command: command.split(" "),
  iconSvg: ACP_PROVIDER_ICON_SVGS.get(row.id) ?? null,
}));
