/**
 * Holds the English texts for opening a project, creating a workspace and setting one up. The web
 * build spreads this catalog into its first texts after the others, and a spread is shallow: a
 * top-level group added here replaces one of the same name from early, common or shell whole.
 * Names in double braces, such as {{host}}, are filled in by the caller's t call, so renaming one
 * means changing the callers and the translations with it. The `as const` keeps each text as a
 * literal type, from which a type such as Shape can read that "Prompt for {{name}}" needs `name`.
 */
export default {
  openProject: {
    tiles: {
      addProject: { description: "Open a folder or clone a repository", title: "Add a project" },
      importSession: { description: "Continue a session you started elsewhere", title: "Import a session" },
      pairDevice: { description: "Use Ruvak from your phone", title: "Pair a device" },
      setupProviders: { description: "Choose the agents you want to use", title: "Set up providers" },
    },
  },
  newWorkspace: {
    create: "Create workspace",
    openWorkspace: "Open workspace",
    title: "New workspace",
    errors: {
      chooseProject: "Choose a project",
      chooseProjectHost: "Choose a host for this project",
      createWorktreeFailed: "Couldn't create the workspace",
      hostDisconnected: "The host is not connected. Your message stays here: try again once it is back.",
      projectNotOnHost: "Project is not available on the selected host",
    },
    waiting: {
      title: "{{host}} is offline",
      description: "The workspace is made as soon as the host is back.",
      stop: "Stop waiting",
    },
    isolation: { label: "Where to work", local: "Project folder", worktree: "New worktree" },
    launch: {
      chat: "Chat",
      commandPlaceholder: "Command to run",
      manageProfiles: "Manage terminal profiles",
      promptPlaceholder: "Prompt for {{name}}",
      submit: "Launch",
      terminal: "Terminal",
      title: "Start with",
    },
    refPicker: {
      intoBase: "into {{baseRef}}",
      noMatchingRefs: "No branches or pull requests match",
      searchPlaceholder: "Search branches and pull requests...",
      searching: "Searching...",
      startingRef: "Start from",
      title: "Start from",
    },
    tooltips: {
      host: "The machine the workspace is on",
      isolation: "Work in the project folder or in a copy of its own",
      launch: "Choose what the workspace starts with",
      project: "The project to work on",
      startingRef: "The branch or pull request to start from",
    },
  },
  workspaceSetup: {
    title: "Set up workspace",
    errors: {
      failedCreateWorktree: "Couldn't create the worktree",
      failedOpenProject: "Couldn't open the project",
      hostDisconnected: "The host is not connected",
      selectModel: "Select a model first",
    },
  },
} as const;
