#pragma once

#include "ui/binding/DataObserver.h"
#include "ui/binding/ProgressElements.h"
#include "ui/binding/ValueElements.h"

class LocalizedText;
class Text;

// Data in words. Numbers that count and bars that fill are in NumberObservers.h.

/// A text, by itself or as "{0}" in a format. With a `LocalizedText` it is a key.
class StringDataObserver : public DataObserver<StringDataElement> {
 public:
  void LanguageChanged() override { Redraw(); }

 protected:
  void UpdateState() override;

  Ref<Text> _text = MayBeMissing;
  std::string _formatString;
  Ref<LocalizedText> _stringLocalizer = MayBeMissing;
  std::string _localizationTable = "GameText";

  BOOST_DESCRIBE_CLASS(StringDataObserver, (DataObserver<StringDataElement>), (), (),
                       (_dataTag, _text, _formatString, _stringLocalizer, _localizationTable))
};

/// What a card does, with icons and colours for its terms. They come after the words.
class CardDescriptionDataObserver : public StringDataObserver {
  void UpdateState() override;
  void ObserverOnEnable() override;
  Task FormatText();
  void Format();

  bool _textNeedsFormatting = false;

  BOOST_DESCRIBE_CLASS(CardDescriptionDataObserver, (StringDataObserver), (), (), ())
};

/// A card class's name, with its icon.
class CardClassDataObserver : public DataObserver<StringDataElement> {
  void UpdateState() override;
  void LanguageChanged() override { Redraw(); }

  Ref<Text> _text = MayBeMissing;

  BOOST_DESCRIBE_CLASS(CardClassDataObserver, (DataObserver<StringDataElement>), (), (),
                       (_dataTag, _text))
};

/// A player's title. Without one, the text's object is off.
class TitleDataObserver : public DataObserver<TitleDataElement> {
  void UpdateState() override;

  Ref<Text> _tmpText = MayBeMissing;

  BOOST_DESCRIBE_CLASS(TitleDataObserver, (DataObserver<TitleDataElement>), (), (),
                       (_dataTag, _tmpText))
};

/// A player's name, with the number that tells players of the same name apart if wanted.
class PlayerNameDataObserver : public DataObserver<PlayerNameDataElement> {
 public:
  /// From the next name on.
  void SetShowHash(bool show) { _showHash = show; }

 private:
  void UpdateState() override;

  Ref<Text> _text = MayBeMissing;
  bool _showHash = false;

  BOOST_DESCRIBE_CLASS(PlayerNameDataObserver, (DataObserver<PlayerNameDataElement>), (SetShowHash),
                       (), (_dataTag, _text, _showHash))
};

enum class TimeObserverFormat { Display, TimeUntil };

/// A day, or how long it is until then. Once the time has come, or when it never does, the text's
/// object is off, and the plate that it stands on.
class TimeDataObserver : public DataObserver<TimeDataElement> {
  void UpdateState() override;
  void LanguageChanged() override { Redraw(); }
  void ObserverOnEnable() override { Run(CountDown()); }
  Task CountDown();

  Ref<Text> _text = MayBeMissing;
  TimeObserverFormat _format = TimeObserverFormat::Display;
  Ref<Object> _plate = MayBeMissing;

  BOOST_DESCRIBE_CLASS(TimeDataObserver, (DataObserver<TimeDataElement>), (), (),
                       (_dataTag, _text, _format, _plate))
};

/// How many cards a milestone brings. With none, its object is off.
class MilestoneCardsDataObserver : public DataObserver<MilestoneCardsDataElement> {
  void UpdateState() override;

  Ref<Text> _countText = MayBeMissing;

  BOOST_DESCRIBE_CLASS(MilestoneCardsDataObserver, (DataObserver<MilestoneCardsDataElement>), (),
                       (), (_dataTag, _countText))
};
