export { RoomView } from "./room-view";
