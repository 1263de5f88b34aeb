import { OpenProjectScreen } from "@/screens/first-light/open-project-screen";
import { NewWorkspaceRoute } from "@/screens/new-workspace/new-workspace-route";
import { HostRouteBootstrapBoundary } from "./start-up/bootstrap-boundary";

export function OpenProjectRoute() {
  return (
    <HostRouteBootstrapBoundary>
      <OpenProjectScreen />
    </HostRouteBootstrapBoundary>
  );
}

export function NewWorkspaceScreenRoute() {
  return (
    <HostRouteBootstrapBoundary>
      <NewWorkspaceRoute />
    </HostRouteBootstrapBoundary>
  );
}
