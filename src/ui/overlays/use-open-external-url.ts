import { toErrorMessage } from "@/base/error-message";
import { openExternalUrl } from "@/device/open-external-url";
import { useToast } from "./toast";

/** Gives what opens a web address outside of the app, and says so when that fails. */
export function useOpenExternalUrl(): (url: string) => void {
  const toast = useToast();
  return (url) => {
    openExternalUrl(url).catch((error: unknown) => toast.error(toErrorMessage(error)));
  };
}
