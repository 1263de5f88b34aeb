/** What the page's first file names of groups that come later. These take it from here. */
export const early = {
  desktop: {
    windowControls: { close: "Close", maximize: "Maximize", minimize: "Minimize", restore: "Restore" },
  },
  hostChooser: { title: "Choose host" },
  importSession: { chooseHostTitle: "Import from host" },
  message: { activity: { details: "Details" } },
  pairing: {
    foundHere: {
      confirm: "Add host",
      message:
        "A host answers at {{address}}, which anyone with an account on this machine can arrange. Its plugins will run in Ruvak, so go on only if you started it.",
      title: "Is this host yours?",
    },
    openedLink: {
      changesHost:
        "This link changes {{host}}, which you have saved: it would be reached through {{relay}}, too. Go on only if the link comes from you. It could lead to someone else's machine, which would then learn the host's password.",
      confirm: "Add host",
      newHost:
        "This link adds the host {{host}}, reached through {{relay}}. Its plugins will run in Ruvak, so go on only if the link comes from you.",
      title: "Is this link yours?",
    },
    sameHost: {
      confirm: "It is the same",
      message:
        "{{address}} says that it is {{host}}, which you have saved. A copy of its data says so, too, and anyone can. Go on only if it is the same machine: it then belongs to that host, and learns the host's password.",
      title: "The same machine as {{host}}?",
    },
  },
  settings: { saveFailed: "This change couldn't be saved. This device may be out of space." },
  workspaceLabels: {
    errors: { load: "Couldn't load labels" },
    manage: { offline: "This host is offline." },
  },
} as const;
