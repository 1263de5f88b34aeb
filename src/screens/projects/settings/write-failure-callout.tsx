import { useTranslation } from "react-i18next";
import { Alert } from "@/ui/controls/alert";
import { Button } from "@/ui/controls/button";

export type WriteFailure =
  /** The file has changed since it was read. */
  | { kind: "stale" }
  | { kind: "failed"; reason?: string }
  /** Two scripts have this name. Nothing was sent. */
  | { kind: "double"; name: string };

interface Props {
  failure: WriteFailure;
  onRetry: () => void;
  onReload: () => void;
}

/** Why a project's settings are not saved, and what can be done about it. */
export function WriteFailureCallout({ failure, onRetry, onReload }: Props) {
  const { t } = useTranslation();
  if (failure.kind === "double") {
    return (
      <Alert
        size="sm"
        variant="error"
        title={t("settings.project.scripts.doubleTitle", { name: failure.name })}
        description={t("settings.project.scripts.doubleDescription")}
      />
    );
  }
  const isStale = failure.kind === "stale";
  const description = t(`settings.project.writeFailures.${failure.kind}Description`);
  return (
    <Alert
      size="sm"
      variant="error"
      title={t(`settings.project.writeFailures.${failure.kind}Title`)}
      description={isStale || !failure.reason ? description : failure.reason}
    >
      {!isStale && (
        <Button size="sm" variant="outline" onPress={onRetry}>
          {t("settings.project.actions.tryAgain")}
        </Button>
      )}
      <Button size="sm" variant="outline" onPress={onReload}>
        {t("settings.project.actions.reload")}
      </Button>
    </Alert>
  );
}
