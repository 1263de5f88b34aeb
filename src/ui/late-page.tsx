import { useEffect, useState, type ComponentType } from "react";
import { useTranslation } from "react-i18next";
import { AfterAMoment } from "./after-a-moment";
import { LoadingSpinner } from "./controls/activity-indicator";
import { Alert } from "./controls/alert";
import { Button } from "./controls/button";
import { lateComponent } from "./late-component";
import { offerNewerPage } from "./offer-newer-page";

type LatePage<Props> = ComponentType<Props> & {
  /** Has the code come before the page is shown, so that it is there with its first drawing. */
  fetch: () => Promise<unknown>;
};

/**
 * A page whose code is fetched when it is first shown. Where that fails it says so, and can be tried again. From the
 * second time on it is there with its first drawing.
 */
export function latePage<Props extends object>(load: () => Promise<ComponentType<Props>>): LatePage<Props> {
  const code = lateComponent(load);
  // Within a component the compiler would move it to the top of the file, where there is no code.
  const getLoaded = () => code.current;
  function Late(props: Props) {
    const { t } = useTranslation();
    const [Page, setPage] = useState(getLoaded);
    const [hasFailed, setFailed] = useState(false);
    useEffect(() => {
      if (Page || hasFailed) return;
      let isWanted = true;
      code.fetch().then(
        (page) => {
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
        <Button size="sm" variant="outline" onPress={() => void offerNewerPage().then(() => setFailed(false))}>
          {t("common.actions.retry")}
        </Button>
      </Alert>
    );
  }
  return Object.assign(Late, { fetch: code.fetch });
}
