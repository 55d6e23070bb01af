/** What a poster has written to the driver alone. */
export interface DmAlert {
  msgId: string;
  threadId: string;
  senderName: string;
  text: string;
  timestampMs: number;
  /** The sender takes a ride that the driver passes on. */
  isTaker?: boolean;
}
