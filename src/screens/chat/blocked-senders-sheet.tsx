import {StyleSheet} from 'react-native';
import type {BlockedSender} from '../../store/blocked-senders';
import {Avatar} from '../../ui/avatar';
import {Button} from '../../ui/button';
import {useAsk} from '../../ui/dialog';
import {EmptyState} from '../../ui/empty-state';
import {ListRow} from '../../ui/list-row';
import {LongList} from '../../ui/long-list';
import {Sheet} from '../../ui/sheet';
import {SPACE} from '../../ui/theme';
import {Txt} from '../../ui/txt';
import type {MessengerProps} from './props';

/** Whose offers the driver does not want. */
export function BlockedSendersSheet({blockedSenders, handlers}: Pick<MessengerProps, 'blockedSenders' | 'handlers'>) {
  const ask = useAsk();
  async function unblock({displayName, blockedZaloId}: BlockedSender) {
    const chosen = await ask({
      title: 'Bỏ chặn tài khoản?',
      message: `Bỏ chặn “${displayName}”? Tin nhắn từ người này sẽ nhận lại thông báo như bình thường.`,
      buttons: [{label: 'Huỷ'}, {label: 'Bỏ chặn'}],
    });
    if (chosen === 1) handlers.onRemoveBlockedSender(blockedZaloId);
  }
  return (
    <Sheet
      title={`Người bị chặn (${blockedSenders.length})`}
      closeLabel="Đóng danh sách chặn"
      onClose={handlers.closeSheet}
      scrolls={false}
      fills={blockedSenders.length > 0}
    >
      <LongList
        data={blockedSenders}
        keyExtractor={getId}
        renderItem={({item}) => (
          <ListRow
            icon={<Avatar name={item.displayName} size={40} />}
            title={item.displayName}
            line={describeBlockedSender(item) || undefined}
            right={
              <Button
                small
                label="Bỏ chặn"
                aria-label={`Bỏ chặn ${item.displayName}`}
                onPress={() => void unblock(item)}
              />
            }
          />
        )}
        ListHeaderComponent={
          <Txt kind="note" tone="soft" style={styles.note}>
            Tin nhắn từ các tài khoản này sẽ không bật cảnh báo cuốc xe
          </Txt>
        }
        ListEmptyComponent={
          <EmptyState
            title="Chưa chặn tài khoản nào"
            line="Nhấn giữ hoặc chạm ••• trên bất kỳ tin nhắn nào để chặn nhanh người gửi."
          />
        }
      />
    </Sheet>
  );
}

const styles = StyleSheet.create({note: {paddingHorizontal: SPACE.lg, paddingBottom: SPACE.sm}});

const getId = ({blockedZaloId}: BlockedSender) => blockedZaloId;

/** A number says who the sender is; an account's id says nothing. */
export function describeBlockedSender({blockedZaloId, displayName, reason}: BlockedSender): string {
  const isNumber = blockedZaloId !== displayName && PHONE.test(blockedZaloId.replace(/[\s.-]/g, ''));
  return [isNumber && blockedZaloId, reason].filter(Boolean).join(' • ');
}

const PHONE = /^(?:\+?84|0)\d{8,10}$/;
