/**
 * The phone's remote of Orvane Code. The phone's home mounts it like this, also while it is closed:
 *
 *     const approvals = useIdePendingApprovals(isRemoteOpen); // for the badges
 *     <IdeRemoteDialog open={isRemoteOpen} onClose={closeRemote} pairingLink={link} onPaired={clearLink} />
 */

export { useIdePendingApprovals } from "./agents/use-pending-approvals";
export { IdeRemoteDialog } from "./remote-dialog-host";
