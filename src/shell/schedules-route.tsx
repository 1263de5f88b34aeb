import { SchedulesScreen } from "@/screens/schedules/schedules-screen";
import { HostRouteBootstrapBoundary } from "./start-up/bootstrap-boundary";

/** In a file of its own: it brings the schedule's form along, with all that agents run on. */
export function SchedulesRoute() {
  return (
    <HostRouteBootstrapBoundary>
      <SchedulesScreen />
    </HostRouteBootstrapBoundary>
  );
}
