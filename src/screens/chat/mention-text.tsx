import {splitAtMentions} from '../../model/chat/mentions';
import {Txt} from '../../ui/txt';

/** Whoever a text mentions stands out in it. */
export const renderTextWithMentions = (text: string) => (
  <Txt>
    {splitAtMentions(text).map((part, at) =>
      part.isMention ? (
        // biome-ignore lint/suspicious/noArrayIndexKey: the same text always has the same parts.
        <Txt key={at} kind="label" tone="accent">
          {part.text}
        </Txt>
      ) : (
        part.text
      ),
    )}
  </Txt>
);
