/*
 * Lists the choices for automatic replies with their Vietnamese labels and hints.
 */
import type {GroupRule} from '../../store/group-rules';

/**
 * Taken from the stored rule, so a key that rules cannot hold fails to compile.
 */
export type ReplyMethod = NonNullable<GroupRule['replyMethod']>;

/** When the app answers in a group by itself. */
export const REPLY_METHODS: readonly {key: ReplyMethod; label: string; hint: string}[] = [
  {key: 'instant', label: 'Ngay', hint: 'Tự trả lời ngay khi phát hiện cuốc khớp bộ lọc'},
  {key: 'delayed', label: 'Sau 1 phút (60 giây)', hint: 'Đợi 60 giây sau tin đăng rồi mới tự trả lời'},
  {key: 'after_all', label: 'Sau @all', hint: 'Tự nhắn sau khi nhóm có tin gắn thẻ @Tất cả (@all)'},
];
