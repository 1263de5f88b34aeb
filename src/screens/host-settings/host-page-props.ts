export interface HostPageProps {
  serverId: string;
  /** Only the page "host" gets and calls it, once, when it has removed the host. */
  onHostRemoved?: () => void;
}
