import type { MessageTable } from "../en";

export const backup = {
  "backup.scope":
    "このワークスペースの、パスワードで保護されたバックアップです。ボット、会話、指示、ローカルファイル、機密でない設定が入ります。このブラウザーの下書きと環境設定も含まれます。",
  "backup.excluded":
    "保存されたアカウントの認証情報と接続は含まれません。もう一方のコンピューターで、アカウントを接続し直してください。そこにすでにある認証情報は変わりません。外部のコマンドラインツールのサインインと、リモートの仮想コンピューターのディスクも含まれません。",
  "backup.privacy":
    "チャット、下書き、ユーザーのファイルの機密情報は自動では伏せられず、貼り付けられたパスワードやキーが含まれている場合があります。このバックアップはほかの人に渡さず、パスワードを安全に保管してください。パスワードは復元できません。",
  "backup.export": "完全なバックアップを書き出す",
  "backup.passwordHint": "12 文字以上のパスワードを使ってください。このバックアップを読み込むときに必要です。",
  "backup.exportPassword": "バックアップのパスワード",
  "backup.confirmPassword": "バックアップのパスワード（確認）",
  "backup.exporting": "暗号化したバックアップを作成しています…",
  "backup.downloadAgain": "{filename} をダウンロード",
  "backup.import": "バックアップを読み込む",
  "backup.importHint":
    "暗号化された .vymbackup ファイルを選び、何かを変更する前に検証してください。バックアップは、最大 10 GB のワークスペースのデータに対応しています。以前のチームのバックアップと共有用のテンプレートは、引き続き［レシピ］から読み込めます。",
  "backup.file": "バックアップファイル",
  "backup.importPassword": "このバックアップのパスワード",
  "backup.validate": "バックアップを検証",
  "backup.validating": "バックアップを検証しています…",
  "backup.preview": "検証済みのバックアップ",
  "backup.date": "作成日時",
  "backup.version": "アプリのバージョン",
  "backup.bots": "ボット",
  "backup.groups": "グループ",
  "backup.threads": "スレッド",
  "backup.messages": "メッセージ",
  "backup.files": "ファイル",
  "backup.bytes": "圧縮前のバイト数",
  "backup.exclusions": "含まれないもの",
  "backup.replaceWarning":
    "現在のワークスペースは統合されず、置き換えられます。置き換える前に、現在のワークスペースの復元可能な安全用バックアップが保存されます。再起動が必要です。",
  "backup.trustWarning":
    "信頼できるバックアップだけを復元してください。指示、スキル、ボットの権限も復元されます。アカウントは必要に応じて接続し直してください。ルーティン、Webhook、カレンダーの呼び出しは一時停止の状態で復元され、途中の作業は再開されません。",
  "backup.confirmReplace": "確認のため REPLACE と入力してください",
  "backup.replace": "ワークスペースを置き換える",
  "backup.restoring": "置き換えを準備しています…",
  "backup.restart":
    "バックアップを復元する準備ができました。完了するには、Orvane Zoravar を完全に終了してから開き直してください。セルフホストのサーバーの場合は、サーバーのプロセスを再起動してから、このブラウザーを再読み込みします。このウィンドウを閉じるだけでは完了しません。",
  "backup.recovering": "このブラウザーに保存された下書きと環境設定を復元しています…",
  "backup.skipDrafts": "下書きを復元せずに続ける",
  "backup.skipDraftsHint": "このブラウザーの現在の下書きと環境設定を残します。ワークスペースの復元は取り消されません。",
  "backup.serverBusy": "ワークスペースのバックアップ処理がすでに実行中です。",
  "backup.checkStatus": "バックアップを利用できるか確認しています…",
} satisfies MessageTable;
