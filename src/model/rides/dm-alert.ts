/** What a poster has written to the driver alone. */
export interface DmAlert {
  msgId: string;
  threadId: string;
  senderName: string;
  text: string;
  timestampMs: number;
  /** He takes a ride that the driver passes on. */
  isTaker?: boolean;
  /** Said to nobody in a group, and perhaps of something else: it takes no other words of that person from sight. */
  isAside?: boolean;
}
