/*
 * Turns a failed read into a title, a description and a button to read again. A thrown error and a
 * refusal by the host arrive in separate props, and the error wins if both are set.
 */
import { useTranslation } from "react-i18next";
import { toErrorMessage } from "@/base/error-message";
import type { ProjectConfigRpcError } from "@/protocol/project-config";
import { Alert } from "@/ui/controls/alert";
import { Button } from "@/ui/controls/button";

interface Props {
  /** What the host has answered. */
  code?: ProjectConfigRpcError["code"];
  /** Why there was no answer. */
  error?: Error;
  /**
   * Keeps the callout in place during another try, with the button showing the progress.
   */
  isReloading: boolean;
  onReload: () => void;
}

/** Why a project's "ruvak.json" can't be edited. */
export function ReadFailureCallout({ code, error, isReloading, onReload }: Props) {
  const { t } = useTranslation();
  // Works ahead of the declaration because function declarations are hoisted.
  const [title, description] = describe();
  function describe(): [string, string] {
    if (error) {
      // `||` lets an empty message fall back too, which `??` would not.
      const reason = toErrorMessage(error);
      return [
        t("settings.project.readFailures.transportTitle"),
        reason || t("settings.project.readFailures.transportFallback"),
      ];
    }
    if (code === "invalid_project_config")
      return [t("settings.project.readFailures.invalidTitle"), t("settings.project.readFailures.invalidDescription")];
    if (code === "project_not_found")
      return [t("settings.project.readFailures.missingTitle"), t("settings.project.readFailures.missingSingleHost")];
    // Takes in the remaining codes, and also a call with neither prop.
    return [t("settings.project.readFailures.failedTitle"), t("settings.project.readFailures.failedDescription")];
  }
  return (
    <Alert variant="error" title={title} description={description}>
      <Button size="sm" variant="outline" loading={isReloading} onPress={onReload}>
        {t("settings.project.actions.reload")}
      </Button>
    </Alert>
  );
}
