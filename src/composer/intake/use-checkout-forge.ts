import { useHostQuery } from "@/host-runtime/use-host-query";
import { normalizeForge, type ForgeId } from "@/protocol/forge";
import { forgeFromRemoteUrl } from "@/protocol/forge-links";
import {
  checkoutPrStatusQuery,
  checkoutStatusQuery,
  type CheckoutPrStatusAnswer,
  type CheckoutStatus,
} from "@/replica/checkout/checkout-status";
import { useSessionStore } from "@/session/use-session-store";

interface Options {
  serverId: string;
  /** Absent as long as the workspace is yet to be made. */
  workspaceId: string | undefined;
  cwd: string;
  /** The forge's own words are on the screen. */
  isForgeShown: boolean;
}

const selectRemoteUrl = ({ remoteUrl }: CheckoutStatus) => remoteUrl ?? null;
const selectForge = ({ forge }: CheckoutPrStatusAnswer) => forge;

/** The repository that a message is about, and the forge on which it lies. */
export function useCheckoutForge(options: Options): { remoteUrl: string | null; forge: ForgeId } {
  const { serverId, workspaceId, cwd, isForgeShown } = options;
  const remoteOfWorkspace = useSessionStore(
    ({ sessions }) => sessions.get(serverId)?.workspaces.get(workspaceId ?? "")?.gitRuntime?.remoteUrl ?? null,
  );
  const canAsk = cwd.trim() !== "";
  const { data: remoteOfFolder = null } = useHostQuery(serverId, {
    ...checkoutStatusQuery({ serverId, cwd }),
    enabled: canAsk && remoteOfWorkspace === null,
    select: selectRemoteUrl,
  });
  // An address tells the forge only where its name is in it.
  const { data: forge } = useHostQuery(serverId, {
    ...checkoutPrStatusQuery({ serverId, cwd }),
    enabled: canAsk && isForgeShown,
    select: selectForge,
  });
  const remoteUrl = remoteOfWorkspace ?? remoteOfFolder;
  return { remoteUrl, forge: normalizeForge(forge ?? forgeFromRemoteUrl(remoteUrl)) };
}
