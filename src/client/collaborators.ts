import type { SessionOutboundMessage } from "../protocol/session-messages.ts";
import type { FileTransferFrame } from "../protocol/wire/file-transfer-frame.ts";
import type { TerminalStreamFrame } from "../protocol/wire/terminal-stream-frame.ts";
import type { MessageOf, PayloadOf } from "./message-types.ts";
