export const engineSetup = {
  "engineSetup.copyCommand": "Copy command",
  "engineSetup.copied": "Copied",
  "engineSetup.copy": "Copy",
  "engineSetup.opened": "Opened",
  "engineSetup.terminal": "Terminal",
  "engineSetup.openedHint": "Terminal opened. Paste the command and press Enter.",
  "engineSetup.terminalOpened": "Terminal opened",
  "engineSetup.pasteHint": "Paste the command and press Enter.",
  "engineSetup.copyOnOpenHint": "The command is copied when Terminal opens.",
  "engineSetup.commandCopied": "Command copied",
  "engineSetup.openUpdate": "Open update in Terminal",
  "engineSetup.installing": "Downloading and verifying…",
  "engineSetup.downloadNote": "{mb} MB download from Google. Orvane Zoravar verifies it before use.",
  "engineSetup.startingGoogle": "Starting Google sign-in…",
  "engineSetup.openGoogleAgain": "Open Google sign-in again",
  "engineSetup.signInGoogle": "Sign in with Google",
  "engineSetup.antigravitySlow":
    "Starting Antigravity can take up to 90 seconds. Your browser will open when it’s ready.",
  "engineSetup.finishedSignIn": "I finished signing in",
  "engineSetup.otherComputer": "Signing in from another computer?",
  "engineSetup.otherComputerHint":
    "After Google redirects to a page that cannot load, paste that page’s complete URL here.",
  "engineSetup.sending": "Sending…",
  "engineSetup.sendRedirect": "Send redirect to server",
  "engineSetup.googleNoLink": "Google sign-in did not return a link.",
  "engineSetup.signInTitle": "Sign in to {name}",
  "engineSetup.installTitle": "Install {name}",
  "engineSetup.managedSignIn":
    "Each Antigravity engine has its own Google account. Your browser completes the secure sign-in.",
  "engineSetup.terminalSignIn":
    "Finish the account sign-in in Terminal. Reopen this menu afterward and we’ll check again.",
  "engineSetup.injectDesc": "Install the agent once, then you can run it with local models—no cloud sign-in required.",
  "engineSetup.managedDesc":
    "Orvane Zoravar installs its own verified Antigravity runtime. It is separate from the Antigravity app and agy CLI; install it here, sign in with Google, and this model list will refresh from your account.",
  "engineSetup.installDesc": "Install the command-line app once. Models will appear here as soon as it’s ready.",
  "engineSetup.installDescSignIn":
    "Install the command-line app once. Models will appear here as soon as it’s ready; sign-in may follow.",
  "engineSetup.notReady": "{name} isn’t ready",
  "engineSetup.noReason": "This engine isn’t available here.",
  "engineSetup.openSignIn": "Open sign-in in Terminal",
  "engineSetup.openInstall": "Open install in Terminal",
  "engineSetup.noInstaller": "There isn’t a one-line installer for this platform. Use the setup guide below.",
  "engineSetup.serverInstall": "Install {name} on this server",
  "engineSetup.serverUpdate": "Update {name} on this server",
  "engineSetup.serverInstalling": "Installing on the server. This can take a minute.",
  "engineSetup.serverInstalled": "Installed. Checking the engine.",
  "engineSetup.serverInstallDesc":
    "Orvane Zoravar installs the command-line app on the computer it runs on, as its own user and in its own folder. No terminal needed; sign-in may follow.",
  "engineSetup.serverUpdateDesc":
    "Orvane Zoravar updates the command-line app on the computer it runs on. No terminal needed.",
  "engineSetup.preferTerminal": "Prefer a terminal?",
  "engineSetup.needsNode": "Install Node.js first. The command uses {npm}, which comes with it.",
  "engineSetup.viewGuide": "View setup guide",
  "engineSetup.device.description":
    "Connect your ChatGPT account to Codex on this server. Complete sign-in in your own browser; no terminal or password sharing needed.",
  "engineSetup.device.start": "Connect ChatGPT",
  "engineSetup.device.starting": "Getting your sign-in code…",
  "engineSetup.device.enterCode": "Enter this one-time code on OpenAI's sign-in page:",
  "engineSetup.device.copyCode": "Copy sign-in code",
  "engineSetup.device.openChatGPT": "Open ChatGPT sign-in",
  "engineSetup.device.waiting": "Waiting for you to finish signing in…",
  "engineSetup.device.expires": "Code expires at {time}",
  "engineSetup.device.security":
    "Only enter a code you requested here. This signs Codex in on the server and uses your account's limits. Your password stays with OpenAI; credentials stay on this server.",
  "engineSetup.device.enableHint":
    "Device-code login may need enabling in ChatGPT security settings or by your workspace admin.",
  "engineSetup.device.connected": "ChatGPT connected. Your models are being refreshed.",
  "engineSetup.device.connectedAccount": "ChatGPT connected on this server",
  "engineSetup.device.signOut": "Sign out of ChatGPT",
  "engineSetup.device.signingOut": "Signing out…",
  "engineSetup.device.signOutTitle": "Sign out of ChatGPT on this server?",
  "engineSetup.device.signOutHint":
    "This removes the ChatGPT sign-in that Codex stores on this server. New ChatGPT tasks need a connected account. Stop running Codex tasks before switching accounts; signing out does not cancel work already in progress.",
  "engineSetup.device.signOutAssigned":
    "{count} bot(s) use this Codex connection. Running tasks are not cancelled by signing out.",
  "engineSetup.device.cancel": "Cancel sign-in",
  "engineSetup.device.cancelling": "Cancelling…",
  "engineSetup.device.cancelled": "Sign-in cancelled. You can request a new code when ready.",
  "engineSetup.device.expired": "This code expired. Request a new code to try again.",
  "engineSetup.device.failed": "Sign-in could not be completed. Try again or check the server's Codex installation.",
  "engineSetup.device.invalidChallenge":
    "Codex did not return a valid OpenAI sign-in link and code. Cancel and try again.",
  "engineSetup.device.flowEnded":
    "This sign-in session is no longer available. Check that this browser is still paired as an owner, then request a new code.",
  "engineSetup.claude.description":
    "Sign in to Claude Code on this server with your own Claude subscription. Open Anthropic's sign-in page in your browser, sign in, then paste the code it shows you here. No terminal and no password sharing.",
  "engineSetup.claude.start": "Sign in to Claude",
  "engineSetup.claude.starting": "Preparing sign-in…",
  "engineSetup.claude.open": "Open the Claude sign-in page",
  "engineSetup.claude.codeLabel": "Paste the code from that page",
  "engineSetup.claude.finish": "Finish sign-in",
  "engineSetup.claude.finishing": "Checking with Claude Code…",
  "engineSetup.claude.security":
    "Only paste a code from a sign-in you started here. It is handed to Claude Code on this server once and never stored; your password stays with Anthropic. Bots on this server share your subscription's usage limits.",
  "engineSetup.claude.connected": "Claude connected. Your models are being refreshed.",
  "engineSetup.claude.connectedAccount": "Claude connected on this server",
  "engineSetup.claude.invalidChallenge":
    "Claude Code did not return a valid Anthropic sign-in link. Cancel and try again.",
} as const;
