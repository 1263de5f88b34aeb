import { OpenProjectScreen } from "@/screens/projects/open-project/open-project-screen";
import { HostRouteBootstrapBoundary } from "./start-up/bootstrap-boundary";

/** Every visitor's first file brings this one. Other screens have files of their own. */
export function OpenProjectRoute() {
  return (
    <HostRouteBootstrapBoundary>
      <OpenProjectScreen />
    </HostRouteBootstrapBoundary>
  );
}
