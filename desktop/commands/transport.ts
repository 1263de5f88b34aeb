import { spawn } from "node:child_process";
import { connect } from "node:net";
import { Duplex, PassThrough } from "node:stream";
import { WebSocket } from "ws";
import { z } from "zod";
import { DEFAULT_SSH_DAEMON_PORT, validatePort, validateSshHost } from "../../src/host-runtime/addresses/ssh-target.ts";
import type { Commands } from "./command.ts";

const TargetSchema = z.discriminatedUnion("transportType", [
  z.object({ transportType: z.enum(["socket", "pipe"]), transportPath: z.string() }),
  z.object({
    transportType: z.literal("ssh"),
    host: z.string().transform(validateSshHost),
    sshPort: z.number().optional(),
    daemonPort: z.number().default(DEFAULT_SSH_DAEMON_PORT),
  }),
]);
const SessionSchema = z.object({ sessionId: z.string() });
const OpenSchema = SessionSchema.extend({ target: TargetSchema });
const MessageSchema = SessionSchema.extend({ text: z.string().optional(), binaryBase64: z.string().optional() });

function openLine(target: z.infer<typeof TargetSchema>) {
  if (target.transportType !== "ssh") return connect(target.transportPath);
  const port = target.sshPort === undefined ? [] : ["-p", String(validatePort(target.sshPort, "SSH port"))];
  const forward = `127.0.0.1:${validatePort(target.daemonPort, "Daemon port")}`;
  // No one could answer ssh's questions here, so it must not ask any.
  const ssh = spawn("ssh", ["-o", "BatchMode=yes", ...port, "-W", forward, "--", target.host]);
  let complaint = "";
  ssh.stderr.on("data", (text: Buffer) => (complaint = text.toString().trim() || complaint));
  // The line must not end with the output of ssh, but only when ssh itself has ended: by then it has said why.
  const heard = ssh.stdout.pipe(new PassThrough(), { end: false });
  const told = new PassThrough();
  told.pipe(ssh.stdin).on("error", () => {});
  // A pair of Node's own streams will do, though the types know only the web's.
  const line = Duplex.from({ readable: heard, writable: told } as never);
  ssh.on("error", (error) => line.destroy(error));
  ssh.on("close", (code) => (code && complaint ? line.destroy(new Error(complaint)) : heard.end()));
  line.on("close", () => ssh.kill());
  return line;
}

/** Holds the page's lines to daemons that it cannot reach by itself, and tells what happens on them. */
export function createTransportCommands(emit: (name: string, payload: object) => void): Commands {
  const sockets = new Map<string, WebSocket>();
  return {
    open_local_daemon_transport(args) {
      const { sessionId, target } = OpenSchema.parse(args);
      const createConnection = () => openLine(target) as never; // any stream will do, though the types want a socket
      const socket = new WebSocket("ws://localhost/ws", { createConnection });
      const tell = (kind: string, fields: object = {}) =>
        emit("local-daemon-transport-event", { sessionId, kind, ...fields });
      sockets.set(sessionId, socket);
      socket.on("open", () => tell("open"));
      socket.on("message", (data: Buffer, isBinary) =>
        tell("message", isBinary ? { binaryBase64: data.toString("base64") } : { text: data.toString() }),
      );
      socket.on("error", (error) => tell("error", { error: error.message }));
      socket.on("close", (code, reason) => {
        sockets.delete(sessionId);
        tell("close", { code, reason: reason.toString() });
      });
    },
    send_local_daemon_transport_message(args) {
      const { sessionId, text, binaryBase64 } = MessageSchema.parse(args);
      sockets.get(sessionId)?.send(binaryBase64 === undefined ? (text ?? "") : Buffer.from(binaryBase64, "base64"));
    },
    close_local_daemon_transport: (args) => sockets.get(SessionSchema.parse(args).sessionId)?.close(),
  };
}
