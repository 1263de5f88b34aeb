import { useEffect, useState, type ComponentType } from "react";
import { useTranslation } from "react-i18next";
import { AfterAMoment } from "./after-a-moment";
import { LoadingSpinner } from "./controls/activity-indicator";
import { Alert } from "./controls/alert";
import { Button } from "./controls/button";

/**
 * A page whose code is fetched when it is first shown. Where that fails it says so, and can be tried again. From the
 * second time on it is there with its first drawing.
 */
export function latePage<Props extends object>(load: () => Promise<ComponentType<Props>>): ComponentType<Props> {
  let loaded: ComponentType<Props> | undefined;
  return function LatePage(props: Props) {
    const { t } = useTranslation();
    const [Page, setPage] = useState(() => loaded);
    const [hasFailed, setFailed] = useState(false);
    useEffect(() => {
      if (Page || hasFailed) return;
      let isWanted = true;
      load().then(
        (page) => {
          loaded = page;
          if (isWanted) setPage(() => page);
        },
        (error: unknown) => {
          console.error("[LatePage] The code of a page could not be fetched", error);
          if (isWanted) setFailed(true);
        },
      );
      return () => {
        isWanted = false;
      };
    }, [Page, hasFailed]);
    if (Page) return <Page {...props} />;
    if (!hasFailed) {
      return (
        <AfterAMoment>
          <LoadingSpinner />
        </AfterAMoment>
      );
    }
    return (
      <Alert variant="error" title={t("common.errors.pageNotLoaded")}>
        <Button size="sm" variant="outline" onPress={() => setFailed(false)}>
          {t("common.actions.retry")}
        </Button>
      </Alert>
    );
  };
}
