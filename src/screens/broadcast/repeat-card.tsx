import {memo} from 'react';
import {Card} from '../../ui/card';
import {ChoiceRow} from '../../ui/choice-row';
import {SwitchRow} from '../../ui/list-row';
import {Section} from '../../ui/section';
import type {ChangeForm, Form} from './form';

const REPEAT_INTERVAL_CHOICES_SEC = [45, 60, 90, 120];
const REPEAT_ROUND_CHOICES = [2, 3, 5];

interface RepeatCardProps extends Pick<Form, 'repeats' | 'repeatIntervalSec' | 'maxRounds'> {
  onChange: ChangeForm;
}

export const RepeatCard = memo(function RepeatCard(props: RepeatCardProps) {
  const {repeats, repeatIntervalSec, maxRounds, onChange} = props;
  return (
    <Section label="Lịch bắn lặp tự động">
      <Card>
        <SwitchRow
          title="Bắn lặp cho tới khi có người nhận"
          accessibilityLabel="Bật bắn lặp tự động"
          line="Tự dừng ngay khi phát hiện tài xế bình luận nhận cuốc trong nhóm"
          value={repeats}
          onValueChange={value => onChange({repeats: value})}
        />
        {repeats && (
          <>
            <ChoiceRow
              label="Giãn cách mỗi lượt (Cách nhau tối thiểu 45 giây)"
              options={REPEAT_INTERVAL_CHOICES_SEC.map(seconds => ({key: seconds, label: `${seconds}s`}))}
              value={repeatIntervalSec}
              onChange={seconds => onChange({repeatIntervalSec: seconds})}
            />
            <ChoiceRow
              label="Số lượt tối đa"
              options={REPEAT_ROUND_CHOICES.map(rounds => ({key: rounds, label: `${rounds} lượt`}))}
              value={maxRounds}
              onChange={rounds => onChange({maxRounds: rounds})}
            />
          </>
        )}
      </Card>
    </Section>
  );
});
