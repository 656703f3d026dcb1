export const organization = {
  "organization.additive":
    "Company models are added alongside your existing personal and local models. Those models and accounts stay available.",
  "organization.privacy":
    "Connecting does not upload your chat history. Requests sent to Company models go through your organization’s gateway.",
  "organization.zoravarOnly": "Connect an organization in the desktop app on this computer.",
  "organization.loading": "Loading organization connection…",
  "organization.loadFailed": "Could not load the organization connection. Try Refresh.",
  "organization.actionFailed": "Could not complete this action. Refresh the connection and try again.",
  "organization.signInHelp": "Use your work email to sign in securely in your browser.",
  "organization.address": "Custom Admin portal URL",
  "organization.signIn": "Sign in with your organisation",
  "organization.working": "Opening browser…",
  "organization.advanced": "Advanced",
  "organization.advancedHelp": "Only use a custom address if your organisation gave you one.",
  "organization.browserConsent":
    "Finish signing in through your browser. Orvane Zoravar will connect automatically when you’re done.",
  "organization.customSignIn": "Sign in to custom Admin",
  "organization.securityDetails": "Security details",
  "organization.securityDetailsHelp": "You can compare this code with the one shown in your browser.",
  "organization.code": "Verification code",
  "organization.cancel": "Cancel sign-in",
  "organization.reauth":
    "Company access needs a new sign-in. Disconnect below, then sign in again. Personal and local models are still available.",
  "organization.modelHelp":
    "Choose a Company entry in the model picker to use organization access. Company model access is managed by your organization.",
  "organization.managedEngine":
    "This Company connection is managed by your organisation. To refresh or disconnect it, open Settings → Organisation. Your personal provider accounts are separate.",
  "organization.engineUnavailable":
    "Company access is unavailable. Check your organisation connection and the matching personal engine’s installation; do not sign in to a personal account here.",
  "organization.modelCount": "Approved models: {count}",
  "organization.notConfigured": "Not configured",
  "organization.noModels":
    "No company models are available yet. Ask your organization administrator to configure access.",
  "organization.disconnectTitle": "Disconnect organization?",
  "organization.disconnectWarning":
    "This removes Company access from this computer and stops running Company turns. Your chats, personal accounts, and local models remain. Company turns will not switch to personal billing.",
  "organization.keepConnection": "Keep connection",
  "organization.disconnectConfirm": "Disconnect from organization",
  "organization.disconnect": "Disconnect…",
  "organization.refresh": "Refresh",
  "organization.unavailable":
    "Organization access is currently unavailable. Your personal and local models are unchanged.",
  "organization.expires": "Expires {date}",
} as const;
