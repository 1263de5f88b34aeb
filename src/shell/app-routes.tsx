import { OpenProjectScreen } from "@/screens/projects/open-project/open-project-screen";
import { SchedulesScreen } from "@/screens/schedules/schedules-screen";
import { HostRouteBootstrapBoundary } from "./start-up/bootstrap-boundary";

export function OpenProjectRoute() {
  return (
    <HostRouteBootstrapBoundary>
      <OpenProjectScreen />
    </HostRouteBootstrapBoundary>
  );
}

export function SchedulesRoute() {
  return (
    <HostRouteBootstrapBoundary>
      <SchedulesScreen />
    </HostRouteBootstrapBoundary>
  );
}
