export { askToConnectThisPc, connectThisPc } from "./connect/connect-this-pc";
export { ConnectThisPcDialogHost } from "./connect/connect-this-pc-dialog-host";
export { ThreadLocationMenu } from "./thread-location-menu";
export { type ThreadPlace, useThreadPlace } from "./use-thread-place";
