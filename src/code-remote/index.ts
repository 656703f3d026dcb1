/**
 * The phone's remote of Orvane Code. The phone's home mounts it like this:
 *
 *     const approvals = useIdePendingApprovals(isRemoteOpen); // for the badges
 *     <IdeRemoteDialog open={isRemoteOpen} onClose={closeRemote} pairingLink={link} /> // always, also while closed
 */

export { useIdePendingApprovals } from "./agents/use-pending-approvals";
export { IdeRemoteDialog } from "./remote-dialog-host";
