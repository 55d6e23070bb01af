/*
 * Draws the form for one reply template: its name, its content, chips that add tokens and a
 * preview against the sample offer. It keeps no text of its own. Each edit goes up through
 * onChange as a patch with just the field that changed, and the new text comes back in the draft.
 * A chip's token goes through insertToken first, so one that does not fit ends in onError and
 * leaves the content alone. The preview is worked out from the current content at each render.
 */
import {View} from 'react-native';
import {CUSTOM_REPLY_TEMPLATE_TOKENS, SAMPLE_OFFER} from '../../ride/smart-reply';
import {Card} from '../../ui/card';
import {Chip} from '../../ui/chip';
import {withHaptic} from '../../ui/haptics';
import {TextField} from '../../ui/text-field';
import {RADIUS, SPACE, themed} from '../../ui/theme';
import {Txt} from '../../ui/txt';
import {insertToken, MAX_CONTENT, MAX_NAME, previewDraft, type TemplateDraft} from './template-draft';

interface TemplateEditorProps {
  title: string;
  /**
   * The caller must merge each patch into this, or the fields keep showing the old text.
   */
  draft: TemplateDraft;
  /**
   * Shown in brackets on the {ok} chip, and handed to the preview as the driver's basic answer.
   */
  baseReplyText: string;
  /** An error in what was typed before is over with the next content. */
  onChange: (patch: Partial<TemplateDraft>) => void;
  onError: (error: string) => void;
}

export function TemplateEditor({title, draft, baseReplyText, onChange, onError}: TemplateEditorProps) {
  const {name, content} = draft;
  const styles = useStyles();
  // The token goes to the end of the content, wherever the cursor stands. The field's maxLength is
  // for typing, while a chip sets the text from code, so the length has to be checked here as
  // well.
  function insert(token: string) {
    const longer = insertToken(content, token);
    if (longer === null) onError('Nội dung mẫu tối đa 200 ký tự.');
    else onChange({content: longer});
  }
  return (
    <Card style={styles.editor}>
      <Txt kind="label" role="heading">
        {title}
      </Txt>
      <TextField
        hidesLabel
        label="Tên mẫu"
        placeholder="Tên mẫu (VD: Nhận nhanh kèm tên)"
        value={name}
        maxLength={MAX_NAME}
        onChangeText={typed => onChange({name: typed})}
        onClear={withHaptic(() => onChange({name: ''}))}
        clearLabel="Xoá tên mẫu"
      />
      <TextField
        hidesLabel
        multiline
        label="Nội dung mẫu"
        placeholder="VD: nhận cuốc ạ (hoặc chạm nút bên dưới để chèn tên / mã số)"
        value={content}
        maxLength={MAX_CONTENT}
        onChangeText={typed => onChange({content: typed})}
        onClear={withHaptic(() => onChange({content: ''}))}
        clearLabel="Xoá nội dung mẫu"
      />
      <Txt kind="note" tone="soft">
        Chạm để tự điền thêm:
      </Txt>
      <View style={styles.tokens}>
        {CUSTOM_REPLY_TEMPLATE_TOKENS.map(({token, label, friendlyLabel}) => (
          <Chip
            key={token}
            kind="action"
            label={token === '{ok}' ? `+ ${label} (${baseReplyText})` : friendlyLabel}
            aria-label={`Chèn ${label}`}
            onPress={withHaptic(() => insert(token))}
          />
        ))}
      </View>
      <Txt kind="note" tone="soft">
        Ví dụ với tin “#88 Nội Bài…” của {SAMPLE_OFFER.senderName}:
      </Txt>
      <View style={styles.example}>
        <Txt kind="note" tone="soft">
          Tin sẽ gửi:
        </Txt>
        <Txt kind="label" lines={2}>
          {previewDraft(content, baseReplyText)}
        </Txt>
      </View>
    </Card>
  );
}

const useStyles = themed(colors => ({
  editor: {gap: SPACE.md, padding: SPACE.lg},
  tokens: {flexDirection: 'row', flexWrap: 'wrap', gap: SPACE.sm},
  example: {gap: 2, padding: SPACE.md, borderRadius: RADIUS.md, backgroundColor: colors.surfaceElevated},
}));
