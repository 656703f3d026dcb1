import type { MessageTable } from "../en";

export const engineSetup = {
  "engineSetup.copyCommand": "コマンドをコピー",
  "engineSetup.copied": "コピーしました",
  "engineSetup.copy": "コピー",
  "engineSetup.opened": "開きました",
  "engineSetup.terminal": "ターミナル",
  "engineSetup.openedHint": "ターミナルを開きました。コマンドを貼り付けて Enter を押してください。",
  "engineSetup.terminalOpened": "ターミナルを開きました",
  "engineSetup.pasteHint": "コマンドを貼り付けて Enter を押してください。",
  "engineSetup.copyOnOpenHint": "ターミナルを開くと、コマンドがコピーされます。",
  "engineSetup.commandCopied": "コマンドをコピーしました",
  "engineSetup.openUpdate": "ターミナルでアップデートを開く",
  "engineSetup.installing": "ダウンロードして検証しています…",
  "engineSetup.downloadNote": "Google から {mb} MB をダウンロードします。使う前に Orvane Zoravar が検証します。",
  "engineSetup.startingGoogle": "Google のサインインを開始しています…",
  "engineSetup.openGoogleAgain": "Google のサインインをもう一度開く",
  "engineSetup.signInGoogle": "Google でサインイン",
  "engineSetup.antigravitySlow":
    "Antigravity の起動には最大 90 秒かかることがあります。準備ができるとブラウザーが開きます。",
  "engineSetup.finishedSignIn": "サインインを終えました",
  "engineSetup.otherComputer": "別のコンピューターからサインインしていますか？",
  "engineSetup.otherComputerHint":
    "Google から読み込めないページに移動したら、そのページの URL 全体をここに貼り付けてください。",
  "engineSetup.sending": "送信しています…",
  "engineSetup.sendRedirect": "移動先の URL をサーバーに送信",
  "engineSetup.googleNoLink": "Google のサインインからリンクが返されませんでした。",
  "engineSetup.signInTitle": "{name} にサインイン",
  "engineSetup.installTitle": "{name} をインストール",
  "engineSetup.managedSignIn":
    "Antigravity エンジンは、それぞれ専用の Google アカウントを持ちます。サインインはブラウザーで安全に行われます。",
  "engineSetup.terminalSignIn":
    "ターミナルでアカウントのサインインを完了してください。その後このメニューを開き直すと、もう一度確認します。",
  "engineSetup.injectDesc":
    "エージェントを一度インストールすれば、ローカルのモデルで動かせます。クラウドへのサインインは不要です。",
  "engineSetup.managedDesc":
    "Orvane Zoravar は、検証済みの専用の Antigravity ランタイムをインストールします。Antigravity アプリや agy CLI とは別のものです。ここでインストールして Google でサインインすると、このモデルの一覧がアカウントから更新されます。",
  "engineSetup.installDesc":
    "コマンドラインアプリを一度インストールしてください。準備ができると、モデルがここに表示されます。",
  "engineSetup.installDescSignIn":
    "コマンドラインアプリを一度インストールしてください。準備ができると、モデルがここに表示されます。その後、サインインが必要な場合があります。",
  "engineSetup.notReady": "{name} の準備ができていません",
  "engineSetup.noReason": "このエンジンは、ここでは利用できません。",
  "engineSetup.openSignIn": "ターミナルでサインインを開く",
  "engineSetup.openInstall": "ターミナルでインストールを開く",
  "engineSetup.noInstaller":
    "このプラットフォームには、一行で実行できるインストーラーがありません。下の設定ガイドを使ってください。",
  "engineSetup.serverInstall": "このサーバーに {name} をインストール",
  "engineSetup.serverUpdate": "このサーバーの {name} をアップデート",
  "engineSetup.serverInstalling": "サーバーにインストールしています。1 分ほどかかることがあります。",
  "engineSetup.serverInstalled": "インストールしました。エンジンを確認しています。",
  "engineSetup.serverInstallDesc":
    "Orvane Zoravar は、自身が動いているコンピューターに、自身のユーザーとして専用のフォルダーにコマンドラインアプリをインストールします。ターミナルは不要です。その後、サインインが必要な場合があります。",
  "engineSetup.serverUpdateDesc":
    "Orvane Zoravar は、自身が動いているコンピューターのコマンドラインアプリをアップデートします。ターミナルは不要です。",
  "engineSetup.preferTerminal": "ターミナルを使いたいですか？",
  "engineSetup.needsNode": "先に Node.js をインストールしてください。コマンドは、それに付属する {npm} を使います。",
  "engineSetup.viewGuide": "設定ガイドを見る",
  "engineSetup.device.description":
    "ChatGPT アカウントを、このサーバーの Codex に接続します。サインインはお使いのブラウザーで行います。ターミナルもパスワードの共有も不要です。",
  "engineSetup.device.start": "ChatGPT を接続",
  "engineSetup.device.starting": "サインインコードを取得しています…",
  "engineSetup.device.enterCode": "一度だけ使えるこのコードを、OpenAI のサインインページに入力してください：",
  "engineSetup.device.copyCode": "サインインコードをコピー",
  "engineSetup.device.openChatGPT": "ChatGPT のサインインを開く",
  "engineSetup.device.waiting": "サインインの完了を待っています…",
  "engineSetup.device.expires": "コードの有効期限：{time}",
  "engineSetup.device.security":
    "ここで自分が取得したコードだけを入力してください。サーバーの Codex がサインインし、お使いのアカウントの利用枠を使います。パスワードは OpenAI だけが扱い、認証情報はこのサーバーに保存されます。",
  "engineSetup.device.enableHint":
    "デバイスコードでのログインは、ChatGPT のセキュリティ設定で、またはワークスペースの管理者が有効にする必要がある場合があります。",
  "engineSetup.device.connected": "ChatGPT を接続しました。モデルを更新しています。",
  "engineSetup.device.connectedAccount": "このサーバーで ChatGPT に接続済み",
  "engineSetup.device.signOut": "ChatGPT からサインアウト",
  "engineSetup.device.signingOut": "サインアウトしています…",
  "engineSetup.device.signOutTitle": "このサーバーで ChatGPT からサインアウトしますか？",
  "engineSetup.device.signOutHint":
    "Codex がこのサーバーに保存している ChatGPT のサインイン情報を削除します。新しい ChatGPT のタスクには、接続済みのアカウントが必要です。アカウントを切り替える前に、実行中の Codex のタスクを停止してください。サインアウトしても、進行中の作業はキャンセルされません。",
  "engineSetup.device.signOutAssigned":
    "{count} 体のボットがこの Codex の接続を使っています。サインアウトしても、実行中のタスクはキャンセルされません。",
  "engineSetup.device.cancel": "サインインをキャンセル",
  "engineSetup.device.cancelling": "キャンセルしています…",
  "engineSetup.device.cancelled": "サインインをキャンセルしました。準備ができたら、新しいコードを取得できます。",
  "engineSetup.device.expired": "このコードは有効期限が切れました。もう一度試すには、新しいコードを取得してください。",
  "engineSetup.device.failed":
    "サインインを完了できませんでした。もう一度試すか、サーバーの Codex のインストールを確認してください。",
  "engineSetup.device.invalidChallenge":
    "Codex から有効な OpenAI のサインインリンクとコードが返されませんでした。キャンセルして、もう一度お試しください。",
  "engineSetup.device.flowEnded":
    "このサインインのセッションは利用できなくなりました。このブラウザーがオーナーとしてペアリングされたままか確認し、新しいコードを取得してください。",
  "engineSetup.claude.description":
    "自分の Claude サブスクリプションで、このサーバーの Claude Code にサインインします。ブラウザーで Anthropic のサインインページを開いてサインインし、表示されたコードをここに貼り付けてください。ターミナルもパスワードの共有も不要です。",
  "engineSetup.claude.start": "Claude にサインイン",
  "engineSetup.claude.starting": "サインインを準備しています…",
  "engineSetup.claude.open": "Claude のサインインページを開く",
  "engineSetup.claude.codeLabel": "そのページのコードを貼り付け",
  "engineSetup.claude.finish": "サインインを完了",
  "engineSetup.claude.finishing": "Claude Code で確認しています…",
  "engineSetup.claude.security":
    "ここで自分が始めたサインインのコードだけを貼り付けてください。コードはこのサーバーの Claude Code に一度だけ渡され、保存されません。パスワードは Anthropic だけが扱います。このサーバーのボットは、お使いのサブスクリプションの利用上限を共有します。",
  "engineSetup.claude.connected": "Claude を接続しました。モデルを更新しています。",
  "engineSetup.claude.connectedAccount": "このサーバーで Claude に接続済み",
  "engineSetup.claude.invalidChallenge":
    "Claude Code から有効な Anthropic のサインインリンクが返されませんでした。キャンセルして、もう一度お試しください。",
} satisfies MessageTable;
