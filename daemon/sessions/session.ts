import { z } from "zod";
import { parseJson } from "../../src/base/parse-json.ts";
import {
  WSInboundMessageSchema,
  wrapSessionMessage,
  type WSHelloMessage,
  type WSHelloRejectedMessage,
} from "../../src/protocol/frames.ts";
import { decodeMessagePart, type MessagePart } from "../../src/protocol/wire/message-part-frame.ts";
import { ClientRequests, type AnyMessage } from "./client-requests.ts";
import type { Guesses } from "./guesses.ts";
import { isSamePassword } from "./password.ts";
import { describeServer, type SessionHost } from "./session-host.ts";

/** Clients ask for a sign of life every few seconds, pages in the background perhaps once a minute. */
const longestSilence = 3 * 60_000;
/** In bytes, as much as one frame may have. */
const longestMessage = 100 * 1024 * 1024;
/** In bytes. Even an empty part of a message takes up memory. */
const leastPart = 1024;

type Refusal = WSHelloRejectedMessage["reason"];
/** Older clients know a refusal by the reason with which their line is closed. */
const closeReasons: Record<Refusal, string> = {
  password_required: "Password required",
  incorrect_password: "Incorrect password",
  incompatible_protocol: "Incompatible protocol version",
};

/** Any request, even of a type that this daemon has never heard of. */
const AnyRequestSchema = z.object({ message: z.object({ type: z.string(), requestId: z.string() }) });

/** The connection to a client. */
export interface Line {
  /** `onSent` hears when the frame has left the daemon, or never will. */
  send(frame: string | Uint8Array, onSent?: () => void): void;
  /** Calls back when the client has read all that was sent by now, or never will. */
  whenRead(call: () => void): void;
  close(code: number, reason: string): void;
}

/** What is known of a client before it is let in. */
export interface Arrival {
  /** True also while the daemon has no password: then the client is refused. */
  needsPassword: boolean;
  guesses: Guesses;
  /** It runs on this very machine. */
  isHere?: boolean;
  onEnter?: (() => void) | undefined;
  /** It came with the request for the line, and counts when the hello has none. */
  bearerPassword?: string | undefined;
}

/** One client's connection, from before its hello to its end. */
export class Session {
  readonly #host: SessionHost;
  readonly #line: Line;
  readonly #arrival: Arrival;
  readonly #silence: NodeJS.Timeout;
  #waiting: NodeJS.Timeout | undefined;
  #requests: ClientRequests | undefined;
  /** What has come of a long message. */
  #parts: Uint8Array[] = [];
  #partsLength = 0;

  constructor(host: SessionHost, line: Line, arrival: Arrival) {
    this.#host = host;
    this.#line = line;
    this.#arrival = arrival;
    this.#silence = setTimeout(() => line.close(1001, "Silent for too long"), longestSilence);
  }

  receive(frame: string | Uint8Array): void {
    if (this.#host.faults.stalled) return;
    this.#silence.refresh();
    if (typeof frame === "string") return this.#receiveText(frame);
    const part = decodeMessagePart(frame);
    if (!part) this.#requests?.files.receive(frame);
    else if (this.#requests) this.#receivePart(part);
  }

  /** To be called when the connection has ended. */
  end(): void {
    clearTimeout(this.#silence);
    clearTimeout(this.#waiting);
    this.#requests?.end();
  }

  #receivePart({ isLast, payload }: MessagePart): void {
    this.#partsLength += Math.max(payload.length, leastPart);
    if (this.#partsLength > longestMessage) return this.#line.close(1009, "The message is too long");
    this.#parts.push(payload);
    if (!isLast) return;
    const text = Buffer.concat(this.#parts).toString();
    this.#parts = [];
    this.#partsLength = 0;
    this.#receiveText(text);
  }

  #receiveText(text: string): void {
    const value = parseJson(text);
    const { data: frame, error } = WSInboundMessageSchema.safeParse(value);
    const requests = this.#requests;
    if (frame?.type === "ping") this.#sendFrame({ type: "pong" });
    else if (!requests && frame?.type === "hello") this.#greet(frame);
    else if (!requests) this.#line.close(1008, "Say hello first");
    else if (frame?.type === "session") void requests.handle(frame.message);
    else if (error) refuseInvalid(requests, value, error);
  }

  #greet(hello: WSHelloMessage): void {
    const { guesses, onEnter } = this.#arrival;
    clearTimeout(this.#waiting);
    if (this.#host.password && this.#readPassword(hello) && guesses.wait > 0) {
      this.#waiting = setTimeout(() => this.#greet(hello), guesses.wait);
      return;
    }
    const refusal = this.#findRefusal(hello);
    if (refusal === "incorrect_password") guesses.miss();
    if (refusal) {
      this.#host.log.add(`${nameClient(hello)} was refused: ${refusal}`);
      this.#sendFrame({ type: "hello.rejected", reason: refusal, accepts: ["password"] });
      return this.#line.close(1008, closeReasons[refusal]);
    }
    onEnter?.();
    const line = {
      isHere: this.#arrival.isHere ?? false,
      send: (message: AnyMessage) => this.#sendFrame(wrapSessionMessage(message)),
      sendBytes: (frame: Uint8Array, onSent?: () => void) => this.#send(frame, onSent),
      whenRead: (call: () => void) => this.#line.whenRead(call),
    };
    this.#requests = new ClientRequests(this.#host, hello, line);
    this.#host.log.add(`${nameClient(hello)} came in`);
    line.send({ type: "status", payload: describeServer(this.#host) });
  }

  #readPassword({ auth }: WSHelloMessage): string | undefined {
    return auth?.kind === "password" ? auth.password : this.#arrival.bearerPassword;
  }

  #findRefusal(hello: WSHelloMessage): Refusal | undefined {
    const { password, faults } = this.#host;
    if (hello.protocolVersion !== 1) return "incompatible_protocol";
    if (faults.refusePassword) return "incorrect_password";
    if (!password) return this.#arrival.needsPassword ? "password_required" : undefined;
    const given = this.#readPassword(hello);
    if (!given) return "password_required";
    return isSamePassword(given, password) ? undefined : "incorrect_password";
  }

  #sendFrame(frame: object): void {
    this.#send(JSON.stringify(frame));
  }

  #send(frame: string | Uint8Array, onSent?: () => void): void {
    if (this.#host.faults.stalled) onSent?.();
    else this.#line.send(frame, onSent);
  }
}

/** For the log: anybody can say hello, by a name that would be several lines there, or a long one. */
function nameClient({ clientId }: WSHelloMessage): string {
  return clientId.slice(0, 60).replace(/[^\p{L}\p{N}\p{P}\p{S}]+/gu, " ");
}

function refuseInvalid(requests: ClientRequests, frame: unknown, { issues }: z.ZodError): void {
  const { type = "frame", requestId } = AnyRequestSchema.safeParse(frame).data?.message ?? {};
  requests.refuse(type, requestId, issues.map(({ path, message }) => `${path.join(".")}: ${message}`).join("; "));
}
