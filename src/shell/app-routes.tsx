import { OpenProjectScreen } from "@/screens/projects/open-project/open-project-screen";
import { HostRouteBootstrapBoundary } from "./start-up/bootstrap-boundary";

export function OpenProjectRoute() {
  return (
    <HostRouteBootstrapBoundary>
      <OpenProjectScreen />
    </HostRouteBootstrapBoundary>
  );
}
