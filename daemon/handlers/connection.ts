import type { MessageFamily } from "../sessions/message-family.ts";

export const connection: MessageFamily = {
  features: ["ownedSubscriptions", "explicitEventSubscriptions", "messageParts"],
  handlers: {
    ping({ requestId, clientSentAt }, { send }) {
      const now = Date.now();
      send({ type: "pong", payload: { requestId, clientSentAt, serverReceivedAt: now, serverSentAt: now } });
    },
    client_heartbeat(heartbeat, { world: { presence, agents, forgeWatch }, client }) {
      presence.note(client, heartbeat);
      const focused = agents.directory.get(heartbeat.focusedAgentId ?? "");
      if (focused) forgeWatch.visit(client, focused.cwd);
    },
    "session.events.set_subscription.request": ({ events }, { subscribe, followEvents }) => ({
      subscriptionId: subscribe(followEvents(events), "events"),
    }),
    "subscription.release.request"({ subscriptionId }, { release }) {
      release(subscriptionId);
      return { subscriptionId };
    },
  },
};
