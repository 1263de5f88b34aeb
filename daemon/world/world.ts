import { join } from "node:path";
import { playScript } from "../scripts/play-script.ts";
import { AcpAgents } from "./acp-agents/acp-agents.ts";
import { ProviderOffers } from "./agent-providers/provider-offers.ts";
import { Providers } from "./agent-providers/providers.ts";
import { Agents } from "./agents/agents.ts";
import { Pace } from "./agents/pace.ts";
import { BrowserHosts } from "./browser-hosts.ts";
import { Checkouts } from "./checkouts/checkouts.ts";
import { whenGitRests } from "./checkouts/git.ts";
import { Creations } from "./creations.ts";
import { DaemonConfig } from "./daemon-config.ts";
import { Downloads } from "./files/downloads.ts";
import { Forge } from "./forge/forge.ts";
import { ForgeWatch } from "./forge/forge-watch.ts";
import { whenRecordsRest } from "./json-file.ts";
import { Listings } from "./listings.ts";
import { Plugins } from "./plugins/plugins.ts";
import { Presence } from "./presence.ts";
import { PushNotifications } from "./push-notifications.ts";
import { Questions } from "./questions/questions.ts";
import { Schedules } from "./schedules/schedules.ts";
import { AgentSkills } from "./skills/agent-skills.ts";
import { Speech, type SpeechCommands } from "./speech/speech.ts";
import { TerminalPlugins } from "./terminals/terminal-plugins.ts";
import { Terminals } from "./terminals/terminals.ts";
import { WorkMark } from "./work-mark.ts";
import { WorkspaceLabels } from "./workspace-labels.ts";
import { AccountRepositories } from "./workspaces/account-repositories.ts";
import { CheckoutWatch } from "./workspaces/checkout-watch.ts";
import { Projects } from "./workspaces/projects.ts";
import { Scripts } from "./workspaces/scripts.ts";
import { Setups } from "./workspaces/setups.ts";
import { UnfinishedWorktrees } from "./workspaces/unfinished-worktrees.ts";
import { Workspaces } from "./workspaces/workspaces.ts";

/** What the daemon holds and works on. It knows nothing of clients or their messages. */
export interface World {
  /** The folder of the daemon's own data. */
  home: string;
  config: DaemonConfig;
  /** How fast the scripted agents are; can be changed at any time. */
  pace: Pace;
  providers: Providers;
  agents: Agents;
  /** Those of the agents that are programs. */
  acpAgents: AcpAgents;
  browserHosts: BrowserHosts;
  projects: Projects;
  /** On the forge, to be cloned. */
  accountRepositories: AccountRepositories;
  workspaces: Workspaces;
  unfinishedWorktrees: UnfinishedWorktrees;
  setups: Setups;
  scripts: Scripts;
  checkouts: Checkouts;
  checkoutWatch: CheckoutWatch;
  labels: WorkspaceLabels;
  terminals: Terminals;
  terminalPlugins: TerminalPlugins;
  presence: Presence;
  pushNotifications: PushNotifications;
  speech: Speech;
  downloads: Downloads;
  forge: Forge;
  forgeWatch: ForgeWatch;
  creations: Creations;
  plugins: Plugins;
  /** The skills that the host gives its agents. */
  skills: AgentSkills;
  listings: Listings;
  questions: Questions;
  /** They begin to run with `start`. */
  schedules: Schedules;
  /** Ends what is under way, and resolves when everything is on the disk. */
  close(): Promise<void>;
}

export interface WorldOptions {
  home: string;
  serverId: string;
  speed?: number | undefined;
  speech?: SpeechCommands | undefined;
  allProviders?: boolean | undefined;
}

export async function openWorld({
  home,
  serverId,
  speed,
  speech: speechCommands = {},
  allProviders,
}: WorldOptions): Promise<World> {
  const pace = new Pace(speed);
  const mark = new WorkMark(home);
  const [config, labels, projects, offers] = await Promise.all([
    DaemonConfig.open(home),
    WorkspaceLabels.open(home),
    Projects.open(home),
    ProviderOffers.open(home),
  ]);
  const providers = new Providers({
    config,
    pace,
    offers,
    findProject: (folder) => workspaces.findProject(folder),
    hearOffer: (id) => acpAgents.hearOffer(id, questions.folder),
    all: allProviders,
  });
  const skills = new AgentSkills(home);
  const play = playScript(skills.folder);
  const browserHosts = new BrowserHosts(config);
  const presence = new Presence();
  const isOpen = (workspaceId: string) => workspaces.isOpen(workspaceId);
  const agents = await Agents.open({
    folder: join(home, "agents"),
    serverId,
    pace,
    providers,
    browserHosts,
    presence,
    chooseScript: (prompt, agent) => (agent.isScripted ? play(prompt, agent) : acpAgents.play),
    isOpen,
    lostPowerAt: mark.findLastLoss(),
  });
  const checkouts = new Checkouts(home);
  const forge = await Forge.open(home, checkouts);
  const terminals = new Terminals(config, presence, isOpen);
  const terminalPlugins = new TerminalPlugins(config);
  const scripts = new Scripts(home, { terminals, projects });
  const workspaces = await Workspaces.open(home, { projects, agents, labels, checkouts, forge, scripts, terminals });
  const checkoutWatch = new CheckoutWatch(workspaces, checkouts);
  const forgeWatch = new ForgeWatch({
    folders: () => workspaces.directory.entries.map(({ workspaceDirectory }) => workspaceDirectory),
    checkouts,
    forge,
    presence,
  });
  const unfinishedWorktrees = await UnfinishedWorktrees.open(home, workspaces.folders);
  const setups = await Setups.open(home, workspaces);
  const acpAgents = new AcpAgents({ agents, providers, workspaces, setups, config, skills });
  const speech = new Speech(speechCommands);
  const creations = new Creations();
  const schedules = await Schedules.open(home);
  const pushNotifications = await PushNotifications.open(home, agents, serverId);
  const plugins = await Plugins.open({ home, config, agents, workspaces });
  const questions = await Questions.open(home, { config, providers });
  await mark.set();
  const world: World = {
    home,
    config,
    pace,
    providers,
    agents,
    acpAgents,
    browserHosts,
    projects,
    accountRepositories: new AccountRepositories(home),
    workspaces,
    unfinishedWorktrees,
    setups,
    scripts,
    checkouts,
    checkoutWatch,
    labels,
    terminals,
    terminalPlugins,
    presence,
    pushNotifications,
    speech,
    downloads: new Downloads(),
    forge,
    forgeWatch,
    creations,
    plugins,
    skills,
    listings: new Listings(),
    questions,
    schedules,
    async close() {
      checkoutWatch.close();
      forgeWatch.close();
      await scripts.keepServices();
      await Promise.all([terminals.end(), terminalPlugins.settled, schedules.close(), questions.close()]);
      await Promise.all([plugins.close(), setups.close(), scripts.close(), speech.close(), creations.settled]);
      // Their turns end first, since the agents are to say later that they were cut off, and not that they broke down.
      await Promise.all([agents.close(), acpAgents.close()]);
      await Promise.all([checkouts.close(), forge.close(), whenGitRests()]);
      await whenRecordsRest();
      await mark.clear();
    },
  };
  return world;
}
