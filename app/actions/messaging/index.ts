export { getAbsoluteChatAvatarPath } from './avatars'
export { loadExpectedChannels } from './channels'
export { login, logout, renew } from './connection'
export { initialize } from './initialize'
export { loadEarlierMessages } from './loadEarlierMessages'
export {
  checkTtsStatus,
  loadMessagingTtsOption,
  loadNotificationSound,
  setMessagingTtsOption,
} from './notificationMethod'
export { discardMessage, loadUnsentMessages, sendAgain, sendMessage } from './queue'
export {
  setAllMessagesConsumed,
  setLastConsumedMessageIndex,
  setNoMessagesConsumed,
  setTypingStatus,
} from './reports'
export { findNextMessage, sendMessageInQueue } from './sendMessageInQueue'
