export { defaultWebSocketFactory as openWebSocket } from "@/client/transport/web-socket-transport";
