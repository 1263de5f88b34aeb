import { NewWorkspaceRoute } from "@/screens/new-workspace/new-workspace-route";
import { HostRouteBootstrapBoundary } from "./start-up/bootstrap-boundary";

/** In a file of its own: it brings the composer along, which no other first screen needs. */
export function NewWorkspaceScreenRoute() {
  return (
    <HostRouteBootstrapBoundary>
      <NewWorkspaceRoute />
    </HostRouteBootstrapBoundary>
  );
}
