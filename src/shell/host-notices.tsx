/*
 * Draws nothing; while mounted, it passes errors from the hosts' port to the toast.
 */
import { useEffect } from "react";
import { hostPorts } from "@/host-runtime/session/host-ports";
import { useToast } from "@/ui/overlays/toast";

/** Shows what hosts report by themselves. */
export function HostNotices() {
  const { error } = useToast();
  useEffect(() => hostPorts.showError.connect(error), [error]);
  return null;
}
