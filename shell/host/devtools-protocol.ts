import type { Protocol } from "devtools-protocol/types/protocol";
import type { ProtocolMapping } from "devtools-protocol/types/protocol-mapping";

export type Header = Protocol.Fetch.HeaderEntry;
export type RequestPattern = Protocol.Fetch.RequestPattern;
export type PausedRequest = Protocol.Fetch.RequestPausedEvent;
export type TargetInfo = Protocol.Target.TargetInfo;
export type ExceptionDetails = Protocol.Runtime.ExceptionDetails;
export type KeyPress = Protocol.Input.DispatchKeyEventRequest;
/** Sizes and margins are in inches. */
export type PdfOptions = Protocol.Page.PrintToPDFRequest;
export type WindowBounds = Required<Protocol.Browser.Bounds>;

type Parameters<Method extends keyof ProtocolMapping.Commands> =
  ProtocolMapping.Commands[Method]["paramsType"] extends [infer Taken] ? Taken : object;

/** The browser's commands, as [parameters, result]. */
export type Commands = {
  [Method in keyof ProtocolMapping.Commands]: [
    Parameters<Method>,
    // Bounds may be incomplete only in commands; the browser always reports all of them.
    Method extends "Browser.getWindowForTarget"
      ? { windowId: number; bounds: WindowBounds }
      : ProtocolMapping.Commands[Method]["returnType"],
  ];
};

/** The browser's events, with their parameters. */
export type Events = { [Name in keyof ProtocolMapping.Events]: ProtocolMapping.Events[Name][0] };
