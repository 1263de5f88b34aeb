import { OpenProjectScreen } from "@/screens/first-light/open-project-screen";
import { HostRouteBootstrapBoundary } from "./start-up/bootstrap-boundary";

export function OpenProjectRoute() {
  return (
    <HostRouteBootstrapBoundary>
      <OpenProjectScreen />
    </HostRouteBootstrapBoundary>
  );
}
