export { TourGate } from "./tour-gate";
