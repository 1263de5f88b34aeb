import { useQuery } from "@tanstack/react-query";
import {
  hasDesktopOpenTargetsBridge,
  listDesktopOpenTargets,
  type DesktopOpenTarget,
} from "@/device/desktop-open-targets";

const none: readonly DesktopOpenTarget[] = [];

/**
 * The applications in which what lies on a host can be opened. There are some only in the desktop shell, and for the host
 * that runs on the same machine: others have other folders.
 */
export function useDesktopOpenTargets({ isLocalExecution }: { isLocalExecution: boolean }) {
  const isAvailable = isLocalExecution && hasDesktopOpenTargetsBridge();
  const { data = none } = useQuery({
    queryKey: ["desktop-open-targets"],
    queryFn: listDesktopOpenTargets,
    enabled: isAvailable,
    staleTime: 60_000,
    refetchOnMount: true,
    retry: false,
  });
  return { targets: isAvailable ? data : none, isAvailable };
}
