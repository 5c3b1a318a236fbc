import { Colors, CommonStyles, Scaling } from 'app/ui/theme'
import { createContext, type ReactNode } from 'react'
import { StyleSheet, Text, type TextStyle, View } from 'react-native'

export interface TitledBlockProps {
  title?: string
  titleMarginLeft?: number
  titleMarginTop?: number
  titleMarginBottom?: number
  titleTextAlign?: TextStyle['textAlign']
  /** Limits how much the title grows with the system's text size. */
  largestTitle?: number
  /** Drawn when there are no children. */
  block?: ReactNode
  children?: ReactNode
}

/** The title above a form control. Screen readers use it as the control's name. */
export const FieldTitle = createContext<string | undefined>(undefined)

/** Shows a small title above a form field or another part of a screen. */
export function TitledBlock({
  title,
  titleMarginLeft = 0,
  titleMarginTop = 0,
  titleMarginBottom = 0,
  titleTextAlign = 'left',
  largestTitle,
  block,
  children = block,
}: TitledBlockProps) {
  return (
    <View style={styles.block}>
      {title !== undefined && (
        <Text
          maxFontSizeMultiplier={largestTitle}
          style={[
            CommonStyles.sansBold,
            styles.title,
            {
              marginLeft: titleMarginLeft,
              marginTop: titleMarginTop,
              marginBottom: titleMarginBottom,
              textAlign: titleTextAlign,
            },
          ]}
        >
          {/* Browsers give an empty text no height. */}
          {title || ' '}
        </Text>
      )}
      <FieldTitle value={title}>{children}</FieldTitle>
    </View>
  )
}

const styles = StyleSheet.create({
  block: { alignSelf: 'stretch' },
  title: { fontSize: Scaling.fontSizes.smallerText, color: Colors.lightGrayTextColor },
})
