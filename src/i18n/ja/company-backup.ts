import type { MessageTable } from "../en";

export const companyBackup = {
  "companyBackup.title": "会社のクラウドバックアップ",
  "companyBackup.account": "{organization} · {email}",
  "companyBackup.managedScope":
    "あなたのスナップショットは、サインイン中の会社アカウントでだけ、接続済みの自分のコンピューターから利用できます。ほかのメンバーは復元できません。自動バックアップは、有効にしない限りオフです。",
  "companyBackup.managedEncryption":
    "バックアップのパスワードは不要です。アーカイブは常に暗号化され、暗号化キーはバックアップサービスが保護します。これはサービス側で管理する暗号化であり、エンドツーエンドの暗号化ではありません。",
  "companyBackup.managedUploadWarning":
    "現在のこのワークスペースの暗号化したコピーを、{organization} のアカウント（{email}）にアップロードしますか？個人の会話やファイルが含まれている場合があります。このワークスペースをそこに保存したい場合だけ続けてください。",
  "companyBackup.managedPrivacy":
    "チャット、下書き、ユーザーのファイルの機密情報は自動では伏せられず、貼り付けられたパスワードやキーが含まれている場合があります。このサービスに保存したいデータだけをバックアップしてください。",
  "companyBackup.daily": "毎日のバックアップ",
  "companyBackup.enableSchedule": "毎日のバックアップを有効にする",
  "companyBackup.scheduleHelp":
    "このアプリのウィンドウが開いている間に、一日一回行います。ワークスペースが作業中のときは待機します。実行できなかった日の分を後から行うことはありません。",
  "companyBackup.scheduleWarning":
    "現在のこのワークスペースの暗号化したコピーを、24 時間後から {organization} のアカウント（{email}）に自動でアップロードします。今後の変更も対象になり、個人の会話やファイルが含まれる場合があります。仕事用の別のワークスペースが作成されるわけではありません。",
  "companyBackup.schedulePassword": "毎日のバックアップのパスワード",
  "companyBackup.included": "含まれるものと含まれないものは？",
  "companyBackup.scheduleConsent":
    "このワークスペースを、今後含まれる可能性のある個人データも含めて、毎日この会社アカウントにバックアップすることを希望します。",
  "companyBackup.scheduleFailed":
    "毎日のバックアップの設定を保存できませんでした。システムのキーチェーンのロックを解除し、会社の接続を確認してから、もう一度お試しください。",
  "companyBackup.nextBackup": "次回の予定：{date}",
  "companyBackup.lastScheduledBackup": "前回の自動バックアップ：{date}",
  "companyBackup.create": "このワークスペースをバックアップ",
  "companyBackup.restore": "このバックアップを復元",
  "companyBackup.delete": "クラウドバックアップを削除",
  "companyBackup.refresh": "クラウドバックアップを更新",
  "companyBackup.cancel": "キャンセル",
  "companyBackup.cancelTransfer": "転送をキャンセル",
  "companyBackup.loading": "クラウドバックアップを読み込んでいます…",
  "companyBackup.working": "クラウドバックアップを処理しています…",
  "companyBackup.loadFailed":
    "クラウドバックアップを読み込めませんでした。会社の接続を確認してから、更新してください。",
  "companyBackup.actionFailed":
    "このバックアップの処理を完了できませんでした。パスワード、ディスクの空き容量、会社の接続を確認してから、もう一度お試しください。",
  "companyBackup.restoreFailed":
    "置き換えを確認できませんでした。もう一度試す前に、ローカルのバックアップの状態を確認してください。置き換えの準備がすでにできている場合は、アプリを完全に終了してから開き直してください。",
  "companyBackup.quota":
    "{total} のうち {used} を使用または予約済み · バックアップの成功後、スナップショットを最大 {count} 件保持します。",
  "companyBackup.pending":
    "未完了のアップロードまたは後片付けが {count} 件あります。復元できるのは、完了して検証されたスナップショットだけです。",
  "companyBackup.empty": "完了したクラウドバックアップはまだありません。",
  "companyBackup.unknownDate": "日付不明",
  "companyBackup.uploadWarning":
    "このワークスペースの暗号化したコピーを、{organization} のアカウント（{email}）にアップロードしますか？個人の会話やファイルが含まれている場合があります。",
  "companyBackup.previewHelp":
    "最初に、この暗号化されたバックアップをダウンロードし、検査して、プレビューを表示します。プレビューを確認して REPLACE と入力するまで、現在のワークスペースは置き換えられません。",
  "companyBackup.deleteWarning":
    "上に表示されたクラウドのアーカイブだけを完全に削除します。現在のワークスペースとほかのスナップショットは変わりません。クラウドのこのコピーは復元できなくなります。",
  "companyBackup.confirmDelete": "確認のため DELETE と入力してください",
  "companyBackup.progress": "バックアップの転送の進行状況",
  "companyBackup.transferred": "{done} / {total}",
  "companyBackup.scheduleStatus.off": "オフ。自動のアップロードは行いません。",
  "companyBackup.scheduleStatus.waiting": "オン。次のバックアップを待っています。",
  "companyBackup.scheduleStatus.running": "今日の暗号化したバックアップを作成しています…",
  "companyBackup.scheduleStatus.paused": "ローカルのワークスペースと会社の接続の準備ができるのを待っています。",
  "companyBackup.scheduleStatus.error": "前回の処理は完了しませんでした。既存のバックアップは変わりません。",
  "companyBackup.phase.exporting": "暗号化したバックアップを作成しています…",
  "companyBackup.phase.reading": "暗号化したバックアップを検査しています…",
  "companyBackup.phase.uploading": "暗号化したバックアップをアップロードしています…",
  "companyBackup.phase.completing": "クラウドバックアップを仕上げています…",
  "companyBackup.phase.downloading": "暗号化されたバックアップをダウンロードしています…",
  "companyBackup.phase.validating": "ダウンロードしたバックアップを検査しています…",
  "companyBackup.phase.preparing": "バックアップのプレビューを準備しています…",
  "companyBackup.phase.ready": "バックアップの転送が完了しました。",
} satisfies MessageTable;
