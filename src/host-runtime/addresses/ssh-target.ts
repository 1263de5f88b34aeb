/** Where a daemon on another machine listens, unless another port is given. */
export const DEFAULT_SSH_DAEMON_PORT = 6767;

/** Becomes an argument of ssh: neither part may look like an option, nor hold what a shell would read. */
const sshHost = /^(?:\w[\w.-]*@)?\w[\w.-]*$/;

/** Gives the host as it is kept. Throws for anything but a host's name, with or without a user's before it. */
export function validateSshHost(text: string): string {
  const host = text.trim();
  if (!sshHost.test(host)) throw new Error(`"${host}" is not an SSH host such as user@host.`);
  return host;
}

export function validatePort(value: number | string, label: string): number {
  const port = /^\d{1,5}$/.test(String(value)) ? Number(value) : 0;
  if (port < 1 || port > 65_535) throw new Error(`${label} must be a number from 1 to 65535.`);
  return port;
}

export interface SshTarget {
  host: string;
  sshPort?: number;
  daemonPort?: number;
}

/** Reads "ssh://user@host:22?daemonPort=6767", of which only the host is needed. */
export function parseSshTransportUri(text: string): SshTarget {
  const [, host = "", port, query] = /^(?:ssh:\/\/)?([^:/?]*)(?::([^/?]*))?\/?(?:\?(.*))?$/i.exec(text.trim()) ?? [];
  const daemonPort = new URLSearchParams(query).get("daemonPort");
  return {
    host: validateSshHost(host),
    ...(port !== undefined && { sshPort: validatePort(port, "SSH port") }),
    ...(daemonPort !== null && { daemonPort: validatePort(daemonPort, "Daemon port") }),
  };
}
