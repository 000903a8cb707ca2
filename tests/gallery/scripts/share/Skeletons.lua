-- Skeletons on a canvas, played by the scripts.
local Skelan = Kvrn.Engine.SkelanManager

return function(view)
  local function find(path) return view.transform:find(path).object end
  local left, right, heard = find("Stage/Left"), find("Stage/Right"), find("Heard"):get(Label)
  local isFlipped, isFrozen = false, false
  OnClick(view, "Bow", function()
    Skelan.Play(left, "bow", function()
      heard.text = ("The bow took %.1f seconds"):format(Skelan.GetDuration(left, "bow"))
      Skelan.SetAnimationName(left, "fly", true, 0.3)
    end, false, 0)
  end)
  OnClick(view, "Hat", function() Skelan.SetSkin(left, "hat") end)
  OnClick(view, "Flip", function()
    isFlipped = not isFlipped
    Skelan.Inst:SkeletonGraphic_DoFlipX(right, isFlipped)
  end)
  OnClick(view, "Freeze", function()
    isFrozen = not isFrozen
    Skelan.Inst:SkeletonGraphic_DoFreezeAnimation(right, isFrozen)
  end)
end
