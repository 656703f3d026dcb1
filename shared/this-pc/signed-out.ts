/**
 * The reason with which the page stops all bots on this computer at a sign-out. This stop persists across restarts, and
 * ends with the next message that the user sends to a bot on this computer, from any device.
 */
export const SIGNED_OUT = "Signed out of Orvane";
