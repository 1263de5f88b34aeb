/*
 * Shows the sessions screen behind the bootstrap boundary, which draws the splash until start-up
 * allows more.
 */
import { SessionsScreen } from "@/screens/sessions/sessions-screen";
import { HostRouteBootstrapBoundary } from "./start-up/bootstrap-boundary";

export function SessionsRoute() {
  return (
    <HostRouteBootstrapBoundary>
      <SessionsScreen />
    </HostRouteBootstrapBoundary>
  );
}
