import type { MessageFamily } from "../sessions/message-family.ts";

export const browserTabs: MessageFamily = {
  handlers: {
    "browser.host.register.request": ({ supportedCommands }, { world, subscribe }) => ({
      subscriptionId: subscribe(
        (push) => world.browserHosts.add({ commands: supportedCommands, ask: push }),
        "browser tabs",
      ),
    }),
    "browser.automation.execute.response"({ payload }, { world }) {
      world.browserHosts.answer(payload);
    },
  },
};
