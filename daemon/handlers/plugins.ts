import type { MessageFamily } from "../sessions/message-family.ts";

export const plugins: MessageFamily = {
  features: ["plugins", "pluginManagement", "pluginSourceInstallation", "pluginLogs", "pluginSettings", "pluginThemes"],
  handlers: {
    "plugin.catalog.get.request": (_message, { world }) => ({ plugins: world.plugins.catalog }),
    "plugin.list.request": async (_message, { world }) => ({ plugins: await world.plugins.list() }),
    "plugin.logs.get.request": ({ pluginId }, { world }) => ({ pluginId, entries: world.plugins.readLog(pluginId) }),
    "plugin.source.install.request": async ({ source, id, ref, pluginPath }, { world }) => ({
      plugin: await world.plugins.install({ source, id, ref, pluginPath }),
    }),
    "plugin.reload.request": async ({ pluginId }, { world }) => ({ plugin: await world.plugins.reload(pluginId) }),
    "plugin.enable.request": async ({ pluginId }, { world }) => ({
      plugin: await world.plugins.setEnabled(pluginId, true),
    }),
    "plugin.disable.request": async ({ pluginId }, { world }) => ({
      plugin: await world.plugins.setEnabled(pluginId, false),
    }),
    async "plugin.remove.request"({ pluginId }, { world }) {
      await world.plugins.remove(pluginId);
      return {};
    },
    "plugin.rpc.invoke.request": async ({ pluginId, method, input }, { world }) => ({
      output: await world.plugins.call(pluginId, method, input),
    }),
  },
  events: {
    "status.plugin_catalog_changed":
      ({ plugins: { news } }) =>
      (push) =>
        news.add(({ pluginId, settingsId }) => {
          if (settingsId === undefined)
            push({ type: "status", payload: { status: "plugin_catalog_changed", pluginId } });
        }),
    "status.plugin_settings_changed":
      ({ plugins: { news } }) =>
      (push) =>
        news.add(({ pluginId, settingsId }) => {
          if (settingsId !== undefined)
            push({ type: "status", payload: { status: "plugin_settings_changed", pluginId, settingsId } });
        }),
  },
};
