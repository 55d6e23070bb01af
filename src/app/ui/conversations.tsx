import {EmptyState} from '../../ui/empty-state';
import type {App} from '../compose';
import {useApp} from './use-app';

/** The app has no conversations to show yet: the driver is led to his groups. */
export function Conversations({app}: {app: App}) {
  const {known, watched} = useApp(app, countGroups);
  return (
    <EmptyState
      title={watched > 0 ? 'Chưa có tin nhắn nào' : 'Chưa chọn nhóm Zalo nào'}
      line={describe(known, watched)}
      actions={[
        {
          label: known > 0 ? `Chọn nhóm theo dõi (${known})` : 'Chọn nhóm theo dõi',
          look: 'primary',
          onPress: app.chat.openGroups,
        },
      ]}
    />
  );
}

const countGroups = ({groups}: App) => ({known: groups.knownGroups().length, watched: groups.watchedGroups().length});

function describe(known: number, watched: number): string {
  if (watched > 0) return 'Kéo xuống để đồng bộ tin nhắn mới nhất từ Zalo.';
  return known > 0
    ? `Có ${known} nhóm Zalo sẵn có. Hãy tích chọn các nhóm chạy xe bạn muốn hiển thị và canh cuốc — nhóm chưa chọn và tin nhắn riêng sẽ không hiển thị.`
    : 'Hãy chọn các nhóm Zalo chạy xe bạn muốn hiển thị — tin nhắn riêng và nhóm chưa chọn sẽ không hiện ở đây.';
}
