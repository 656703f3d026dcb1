import type { MessageTable } from "../en";

export const backup = {
  "backup.scope":
    "這個工作區受密碼保護的備份：機器人、對話、指示、本機檔案和非機密設定。也包含這個瀏覽器中的草稿和偏好設定。",
  "backup.excluded":
    "不包含已儲存的帳號憑證和連線：請在另一台電腦上重新連結你的帳號。那裡已有的憑證維持不變。外部命令列工具的登入和遠端虛擬電腦的磁碟也不包含在內。",
  "backup.privacy":
    "聊天、草稿和使用者檔案不會自動遮蔽敏感資訊，其中可能含有貼上的機密。請妥善保管這份備份，並安全保存其密碼；密碼無法找回。",
  "backup.export": "匯出完整備份",
  "backup.passwordHint": "請使用至少 12 個字元的密碼。匯入這份備份時需要用到。",
  "backup.exportPassword": "備份密碼",
  "backup.confirmPassword": "確認備份密碼",
  "backup.exporting": "正在建立加密備份…",
  "backup.downloadAgain": "下載 {filename}",
  "backup.import": "匯入備份",
  "backup.importHint":
    "選擇加密的 .vymbackup 檔案，並在變更任何內容之前先驗證。備份最多支援 10 GB 的工作區資料。較舊的團隊備份和可分享的範本仍可從「配方」匯入。",
  "backup.file": "備份檔案",
  "backup.importPassword": "這份備份的密碼",
  "backup.validate": "驗證備份",
  "backup.validating": "正在驗證備份…",
  "backup.preview": "已驗證的備份",
  "backup.date": "建立時間",
  "backup.version": "軟體版本",
  "backup.bots": "機器人",
  "backup.groups": "群組",
  "backup.threads": "對話串",
  "backup.messages": "訊息",
  "backup.files": "檔案",
  "backup.bytes": "未壓縮的位元組數",
  "backup.exclusions": "不包含",
  "backup.replaceWarning":
    "這會取代目前的工作區，而不是合併。取代前會保留一份目前工作區的安全備份，可用於復原。需要重新啟動。",
  "backup.trustWarning":
    "請只還原你信任的備份：指示、技能和機器人權限也會一併還原。請視需要重新連結帳號。例行工作、webhook 和行事曆呼叫還原後會是暫停狀態；未完成的工作不會繼續。",
  "backup.confirmReplace": "輸入 REPLACE 以確認",
  "backup.replace": "取代工作區",
  "backup.restoring": "正在準備取代…",
  "backup.restart":
    "備份已準備好還原。請完全結束 Orvane Zoravar 再重新開啟，以完成還原。如果是自行架設的伺服器，請重新啟動伺服器程序，然後重新載入這個瀏覽器。只關閉這個視窗並不夠。",
  "backup.recovering": "正在還原這個瀏覽器儲存的草稿和偏好設定…",
  "backup.skipDrafts": "繼續，不還原草稿",
  "backup.skipDraftsHint": "保留這個瀏覽器目前的草稿和偏好設定。這不會復原工作區的還原。",
  "backup.serverBusy": "已有工作區備份作業正在執行。",
  "backup.checkStatus": "正在檢查是否可以備份…",
} satisfies MessageTable;
