import { getDesktopHost } from "@/device/desktop-bridge";
import { hostWorks } from "@/host-runtime/session/host-work";
import { getHostRuntimeStore } from "@/host-runtime/store/get-host-runtime-store";
import { BROWSER_AUTOMATION_COMMAND_NAMES } from "@/protocol/browser-automation";
import { CLIENT_CAPS } from "@/protocol/wire/client-capabilities";

/** Where the desktop shell can drive its pages, agents may use them. Runs before anyone asks for the hosts. */
export function offerBrowserTabsToHosts(): void {
  if (!getDesktopHost()?.browser?.executeAutomationCommand) return;
  const browserHost = { hostKind: "desktop app", supportedCommands: [...BROWSER_AUTOMATION_COMMAND_NAMES] };
  getHostRuntimeStore({ ports: { capabilities: { [CLIENT_CAPS.browserHost]: browserHost } } });
  void import("@/workspace/browser/automation-handler").then(({ mountBrowserAutomationDaemonClientHandler: mount }) =>
    hostWorks.register(({ client, serverId }) => mount(client, { serverId })),
  );
}
