export const signIns = {
  "signIns.title": "Saved sign-ins",
  "signIns.open": "Sign in, then close that window to keep it",
  "signIns.error": "Couldn't open it: {error}",
  "signIns.signedIn": "Signed in: {sites}",
  "signIns.empty": "Sign in once; bots start signed in. They never see your password",
  "signIns.clearHint": "Forget every saved sign-in",
  "signIns.clear": "Clear",
  "signIns.show": "Show",
  "signIns.add": "Add",
  "signIns.signIn": "Sign in",
} as const;
