import { z } from "zod";
import {
  WSInboundMessageSchema,
  wrapSessionMessage,
  type WSHelloMessage,
  type WSHelloRejectedMessage,
} from "../../src/protocol/frames.ts";
import { ClientRequests, type AnyMessage } from "./client-requests.ts";
import { isSamePassword } from "./password.ts";
import { describeServer, type SessionHost } from "./session-host.ts";

/** Clients ask for a sign of life every few seconds, pages in the background perhaps once a minute. */
const longestSilence = 3 * 60_000;

type Refusal = WSHelloRejectedMessage["reason"];
/** Older clients know a refusal by the reason with which their line is closed. */
const closeReasons: Record<Refusal, string> = {
  password_required: "Password required",
  incorrect_password: "Incorrect password",
  incompatible_protocol: "Incompatible protocol version",
};

/** Any request, even of a type that this daemon has never heard of. */
const AnyRequestSchema = z.object({ message: z.object({ type: z.string(), requestId: z.string() }) });

/** What a client speaks through. */
export interface Line {
  send(frame: string | Uint8Array): void;
  close(code: number, reason: string): void;
}

/** One client's connection, from before its hello to its end. */
export class Session {
  readonly #host: SessionHost;
  readonly #line: Line;
  readonly #bearerPassword: string | undefined;
  readonly #silence: NodeJS.Timeout;
  #requests: ClientRequests | undefined;

  /** The bearer password came with the request for the line. It counts when the hello has none. */
  constructor(host: SessionHost, line: Line, bearerPassword?: string) {
    this.#host = host;
    this.#line = line;
    this.#bearerPassword = bearerPassword;
    this.#silence = setTimeout(() => line.close(1001, "Silent for too long"), longestSilence);
  }

  receive(frame: string | Uint8Array): void {
    if (this.#host.faults.stalled) return;
    this.#silence.refresh();
    if (typeof frame === "string") this.#receiveText(frame);
    else this.#requests?.files.receive(frame);
  }

  /** The line is gone. */
  end(): void {
    clearTimeout(this.#silence);
    this.#requests?.end();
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
    const refusal = this.#findRefusal(hello);
    if (refusal) {
      this.#sendFrame({ type: "hello.rejected", reason: refusal, accepts: ["password"] });
      return this.#line.close(1008, closeReasons[refusal]);
    }
    const line = {
      send: (message: AnyMessage) => this.#sendFrame(wrapSessionMessage(message)),
      sendBytes: (frame: Uint8Array) => this.#send(frame),
    };
    this.#requests = new ClientRequests(this.#host, hello, line);
    line.send({ type: "status", payload: describeServer(this.#host) });
  }

  #findRefusal({ protocolVersion, auth }: WSHelloMessage): Refusal | undefined {
    const { password, faults } = this.#host;
    if (protocolVersion !== 1) return "incompatible_protocol";
    if (faults.refusePassword) return "incorrect_password";
    if (!password) return undefined;
    const given = auth?.kind === "password" ? auth.password : this.#bearerPassword;
    if (!given) return "password_required";
    return isSamePassword(given, password) ? undefined : "incorrect_password";
  }

  #sendFrame(frame: object): void {
    this.#send(JSON.stringify(frame));
  }

  #send(frame: string | Uint8Array): void {
    if (!this.#host.faults.stalled) this.#line.send(frame);
  }
}

function refuseInvalid(requests: ClientRequests, frame: unknown, { issues }: z.ZodError): void {
  const { type = "frame", requestId } = AnyRequestSchema.safeParse(frame).data?.message ?? {};
  requests.refuse(type, requestId, issues.map(({ path, message }) => `${path.join(".")}: ${message}`).join("; "));
}

function parseJson(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return undefined;
  }
}
