export { RoomView, type RoomViewProps } from "./room-view";
