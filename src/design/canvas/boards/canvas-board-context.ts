import { createContext } from "react";

/** The id of the board that contains a layer. Null outside the canvas, where layers cannot be edited. */
export const CanvasBoardContext = createContext<string | null>(null);
