export { ConnectRequestCard } from "./ConnectRequestCard";
