import { useEver } from "@/ui/use-ever";
import { useLabelManagerStore } from "./label-manager-store";
import { WorkspaceLabelManagerModal } from "./workspace-label-manager-modal";

/** Mounted once, outside of the sidebar, whose drawer goes when a phone is turned. */
export function LabelManagerHost() {
  const { request, close } = useLabelManagerStore();
  const visible = request !== null;
  const wasOpened = useEver(visible);
  return wasOpened && <WorkspaceLabelManagerModal visible={visible} onClose={close} />;
}
